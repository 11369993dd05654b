import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { Hono } from 'hono'
import type { Caller } from '#packages/contracts'
import { writeFriends } from '../friends/records.ts'
import { writeGroup } from '../groups/records.ts'
import { testDevice, testHome, testList } from '../test-home.ts'
import type { Friend } from '../types/friends.ts'
import type { TodayView } from '../types/threads.ts'

const PHONE: Caller = { origin: 'device', device: { id: 'p1', name: 'Phone' } }
const answers = [
  { value: 'start', label: 'Start', kind: 'go' as const },
  { value: 'no', label: 'Not now', kind: 'quiet' as const },
]

async function started(t: TestContext) {
  const home = await testHome(t)
  return {
    ...home,
    today: async () => (await home.ask<TodayView>('GET /tessary/today', undefined, PHONE)).body,
    /** What a press of the phone’s is told. */
    async press(route: string, body?: object) {
      const answer = await home.ask<Record<string, unknown>>(`POST ${route}`, body, PHONE)
      return [answer.status, answer.body.said ?? answer.body.line]
    },
  }
}

test('a phone opens on what waits for the person and what runs', async (t) => {
  const { e, n, today } = await started(t)
  const nothing = await today()
  assert.deepEqual(
    { asks: nothing.asks, lastLook: nothing.lastLook, mac: nothing.macs[0] },
    {
      asks: [],
      lastLook: null,
      mac: { on: true, line: 'nothing running now', working: 0, waiting: 0 },
    },
  )

  const door = new Hono()
  door.get('/inbox/organize/new', (c) => c.json({ looked: 5 }))
  door.get('/signals', (c) => c.json({ today: { spaces: ['**Rent** is due', ''], inbox: [7] } }))
  n.app = door
  e.sessions.open('c1', { app: 'chat', kind: 'chat', title: 'Plan' })
  const turn = { app: 'chat', function: 'chat.turn', origin: 'chat', what: 'Planning' } as const
  const run = e.runs.start({ ...turn, chat: 'c1' })
  const quote = { who: 'You', text: 'Hi' }
  e.asks.add({ id: 'old', at: 1, app: 'spaces', title: 'Loose', answers })
  e.asks.add({
    id: 'new',
    at: 2,
    app: 'chat',
    title: 'Send?',
    run: run.id,
    quote,
    cost: 0.5,
    answers,
  })

  const { asks, lastLook, macs } = await today()
  assert.deepEqual(
    asks.map(({ id, detail, cost, thread }) => [id, detail, cost, thread?.title]),
    [
      ['new', 'Hi', '$0.50', 'Plan'],
      ['old', undefined, undefined, undefined],
    ],
  )
  const line = 'working on “Plan”'
  const mac = { on: true, line, working: 1, waiting: 1, also: ['Rent is due'] }
  assert.deepEqual({ lastLook, macs }, { lastLook: 5, macs: [mac] })
})

test('a phone starts a job that waits for it, once', async (t) => {
  const { e, press } = await started(t)
  e.asks.add({ id: 'job', app: 'studio', title: 'Start this?', start: true, answers })
  e.asks.add({ id: 'other', app: 'studio', title: 'Start this?', start: true, answers })
  e.asks.add({ id: 'plain', app: 'studio', title: 'Which?', answers })
  e.asks.add({ id: 'here', app: 'studio', title: 'Run?', start: true, onDevice: true, answers })
  e.asks.answer('other', 'no')

  assert.deepEqual(await press('/tessary/asks/job/start'), [200, 'Started'])
  assert.deepEqual(e.asks.get('job')?.answer?.device, PHONE.device)
  const refused = await Promise.all(
    ['job', 'other', 'plain', 'none'].map((id) => press(`/tessary/asks/${id}/start`)),
  )
  assert.deepEqual(refused, [
    [409, 'It has started already.'],
    [409, 'It was answered already.'],
    [409, 'There is nothing to start here: answer it as it asks.'],
    [404, 'There is no such ask.'],
  ])
  assert.equal((await press('/tessary/asks/here/start'))[0], 403)
})

test('a phone marks what the Inbox wants, as the person', async (t) => {
  const { add, press } = await started(t)
  assert.deepEqual(await press('/tessary/needs/i1/done'), [404, 'Inbox isn’t on this Mac.'])
  const marked: object[] = []
  add(
    'inbox.mark',
    (input) => {
      marked.push(input)
      return { summary: 'Marked' }
    },
    { effect: ['changes'] },
  )
  assert.deepEqual(await press('/tessary/needs/i1/done', { until: 'tomorrow' }), [200, 'Marked'])
  await press('/tessary/needs/i1/snooze', { until: 'tomorrow' })
  await press('/tessary/needs/i1/snooze', { until: 'in a year' })
  assert.deepEqual(marked, [
    { item: 'i1', as: 'done' },
    { item: 'i1', as: 'snooze', until: 'tomorrow' },
    { item: 'i1', as: 'snooze', until: 'later-today' },
  ])
})

test('the window’s tabs stay as long as what they name', async (t) => {
  const { n, ask } = await started(t)
  const group = 'a'.repeat(64)
  const [head] = testList('ada', [testDevice('mac')])
  const root = head?.devices[0]?.id
  const friend = (handle: string) =>
    ({ handle, root, head, how: 'made', since: 1, state: 'pinned' }) as Friend
  writeFriends(n, [friend('ada'), friend('constructor')])
  writeGroup(n, { id: group, changes: [], since: 1 })
  const tabs = [
    ...['friend:ada', 'friend:ada', 'Friend:ada', 'friend:constructor', 'friend:bob', 'friend:al'],
    ...[`group:${group}`, `group:${group.slice(1)}`, 'knock:ada', 'self', 7],
  ]
  const savedTabs = {
    tabs: ['friend:ada', 'friend:constructor', `group:${group}`],
    front: 'friend:ada',
  }
  assert.deepEqual((await ask('PUT /tessary/tabs', { tabs, front: 'friend:ada' })).body, savedTabs)
  writeFriends(n, [friend('constructor')])
  const remainingTabs = { tabs: savedTabs.tabs.slice(1), front: null }
  assert.deepEqual((await ask('GET /tessary/tabs')).body, remainingTabs)
  assert.deepEqual((await ask('PUT /tessary/tabs', {})).body, { tabs: [], front: null })
  assert.equal(n.h.state.get('tabs', null), null)
})
