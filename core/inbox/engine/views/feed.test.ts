import assert from 'node:assert/strict'
import { test } from 'node:test'
import { lookKey } from '../looks/look-rows.ts'
import { raise } from '../raised/raise.ts'
import { messageOf, startInbox } from '../test-inbox.ts'
import type { FeedPage, InboxItem } from '../types.ts'
import { everything } from './everything.ts'
import { feed } from './feed.ts'
import { present } from './present.ts'
import { servicesNow } from './services-now.ts'

const HOUR_MS = 3_600_000
const ids = ({ items }: FeedPage) => items.map(({ id }) => id)

test('the feed ranks what needs the person, with their asks behind the first', async (t) => {
  const { e, within, inbox } = await startInbox(t)
  await within(async () => {
    const put = (key: string, more: object = {}) =>
      raise({ app: 'spaces', key, title: `Pay ${key}`, open: '#/spaces/home', ...more })
    const rent = put('rent')
    const gas = put('gas', { urgency: 'hours', why: 'It is due' })
    const phone = put('phone', { app: 'lab' })
    const done = put('done')
    inbox.items.put({ ...(inbox.items.get(done) as InboxItem), state: 'done' })
    inbox.items.put(messageOf())
    const ask = (id: string, app: string, at: number) =>
      e.asks.add({ id, app, at, title: 'Go on?', quote: { who: 'Ann', text: 'Rent' }, answers: [] })
    ask('ask-1', 'lab', 1)
    ask('ask-2', 'code', 2)

    const all = await feed()
    assert.deepEqual(new Set(all.order.slice(3)), new Set([rent, phone]))
    assert.deepEqual(
      { order: all.order.slice(0, 3), doneToday: all.doneToday, looking: all.looking },
      { order: [gas, 'ask-2', 'ask-1'], doneToday: 1, looking: true },
    )
    const [first] = all.items
    assert.deepEqual(
      { kind: first?.kind, why: first?.why, urgency: first?.urgency, link: first?.link },
      { kind: 'app', why: 'It is due.', urgency: 'hours', link: '#/spaces/home' },
    )
    assert.deepEqual((await feed({ source: 'lab' })).order, [phone, 'ask-1'])
    assert.deepEqual((await feed({ q: 'RENT spaces' })).order, [rent])
    assert.deepEqual((await feed({ q: 'rent code' })).order, ['ask-2'])

    inbox.state.set('lastLook', 5)
    const { looking, lastLook, nextLookIn } = await feed()
    assert.deepEqual(
      { looking, lastLook, nextLookIn },
      { looking: false, lastLook: 5, nextLookIn: 300 },
    )
  })
})

test('a service is stopped when all of its accounts are', async (t) => {
  const { within, inbox } = await startInbox(t, {
    connected: () => ['slack', 'gmail', 'github', 'sentry'],
    accounts(service) {
      if (service === 'github') throw new Error('away')
      if (service === 'sentry') return []
      return [
        { id: 'a', who: 'Acme' },
        { id: 'b', who: '' },
      ]
    },
  })
  await within(async () => {
    const looked = (service: string, account?: string, error?: string) =>
      inbox.looks.put({ id: lookKey(service, account), service, account, since: 1, at: 7, error })
    looked('slack', undefined, 'No answer.')
    looked('slack', 'b', 'Signed out.')
    looked('gmail', 'a', 'No answer.')
    looked('sentry', undefined, 'No answer.')
    assert.deepEqual(await servicesNow(), [
      {
        id: 'slack',
        state: 'stopped',
        accounts: [
          { id: 'a', who: 'Acme', state: 'stopped', error: 'No answer.', lastLook: 7 },
          { id: 'b', who: 'b', state: 'stopped', error: 'Signed out.', lastLook: 7 },
        ],
      },
      {
        id: 'gmail',
        state: 'connected',
        accounts: [
          { id: 'a', who: 'Acme', state: 'stopped', error: 'No answer.', lastLook: 7 },
          { id: 'b', who: 'b', state: 'connected' },
        ],
      },
      { id: 'github', state: 'connected' },
      { id: 'sentry', state: 'stopped' },
    ])
  })
})

test('everything is paged, the asks among it, and searched in every alphabet', async (t) => {
  const { e, within, inbox } = await startInbox(t)
  within(() => {
    const put = (id: string, at: number, more: Partial<InboxItem> = {}) =>
      inbox.items.put(messageOf({ id, at, ...more }))
    put('m-1', 999, { state: 'done', text: 'Ein ÄRGER' })
    put('m-2', 1_000, { subject: '50% off' })
    put('m-3', 1_000, { service: 'gmail', from: { name: 'Bob' } })
    put('m-4', 2_000, { mine: true })
    e.asks.add({ id: 'ask-1', app: 'lab', at: 1_500, title: 'Go on?', answers: [] })

    const first = everything({ limit: 0 })
    const second = everything({ limit: 2, before: first.next })
    const third = everything({ limit: 1, before: second.next })
    assert.deepEqual(
      [first, second, third].map((page) => [ids(page), page.next]),
      [
        [['ask-1'], '1500.ask-1'],
        [['m-3', 'm-2'], '1000.m-2'],
        [['m-1'], undefined],
      ],
    )
    for (const [query, found] of [
      [{ q: 'ärger' }, ['m-1']],
      [{ q: 'hello BOB' }, ['m-3']],
      [{ q: '50% "' }, []],
      [{ q: '0% of' }, ['m-2']],
      [{ q: 'lab' }, ['ask-1']],
      [{ source: 'slack', before: '?' }, ['m-2', 'm-1']],
    ] as const) {
      assert.deepEqual(ids(everything(query)), found, JSON.stringify(query))
    }
  })
})

test('an item shows what it is, and whether it needs the person', async (t) => {
  const { e, within, inbox } = await startInbox(t)
  within(() => {
    const now = e.store.now()
    const raised = { app: 'spaces', key: 'rent', open: '#/spaces/home', label: 'See the rent' }
    const item = { service: 'spaces', raised, kept: true, why: 'Due.', rank: 1, state: 'snoozed' }
    const fields = (more: object) => {
      const { state, needsYou, urgency, why } = present(messageOf(more), now)
      return { state, needsYou, urgency, why }
    }
    assert.deepEqual(
      [
        fields({ ...item, until: now - HOUR_MS }),
        fields({ ...item, until: now + HOUR_MS }),
        fields({ why: 'Due.' }),
      ],
      [
        { state: 'new', needsYou: true, urgency: 'hours', why: 'Due.' },
        { state: 'snoozed', needsYou: undefined, urgency: undefined, why: 'Due.' },
        { state: 'new', needsYou: undefined, urgency: undefined, why: '' },
      ],
    )

    e.tasks.add({ id: 't-1', app: 'inbox', title: 'A fix' })
    const follow = { app: 'code', label: 'Fix it', fn: 'code.change' }
    const picture = { kind: 'picture', name: 'a.png', type: 'image/png' } as const
    const people = ['Ann', 'Bob', 'Cy', 'Di'].map((name) => ({ name }))
    const message = inbox.items.put(
      messageOf({ text: ' ', attachments: [picture], people, follow, task: 't-1' }),
    )
    const { title, wordless, faces, task, openLabel, ...rest } = present(message)
    assert.deepEqual(
      { title, wordless, faces, task: task?.title, follow: rest.follow, openLabel },
      {
        title: 'A picture',
        wordless: true,
        faces: [{ name: 'Ann' }, { name: 'Bob' }, { name: 'Cy' }],
        task: 'A fix',
        follow: undefined,
        openLabel: 'Open in Slack',
      },
    )
    const gone = present({ ...message, task: 't-0' })
    assert.deepEqual(gone.follow, { app: 'code', label: 'Fix it' })
  })
})
