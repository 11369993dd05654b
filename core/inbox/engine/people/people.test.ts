import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { until } from '../automations/test-automations.ts'
import { oneLook } from '../looks/one-look.ts'
import { messageOf, startInbox } from '../test-inbox.ts'
import type { InboxItem, InboxSource } from '../types.ts'
import { startBackfill } from './backfill.ts'

/** Slack with one account, and its kept messages. `hand` hands their people over, as a flow does. */
async function startPeople(
  t: TestContext,
  played: Partial<InboxSource>,
  messages: Partial<InboxItem>[],
) {
  const slack = { accounts: () => [{ id: 'acme', who: 'Acme' }], person: async () => null }
  const options = { flow: 'replay', connected: () => ['slack'] } as const
  const app = await startInbox(t, { ...slack, ...played }, options)
  const { items, state } = app.inbox
  for (const message of messages) items.put(messageOf({ account: 'acme', ...message }))
  const log = t.mock.method(app.e, 'log', () => {})
  app.within(startBackfill)
  return {
    ...app,
    state,
    item: (id: string) => items.get(id),
    hand: () => app.within(() => oneLook(async () => {})),
    logged: () => log.mock.calls.map(({ arguments: [line] }) => line),
  }
}

const ann = { id: 'U1', names: ['Ann Lee', 'ann lee'], handle: '@ann', pic: 'https://a.test/ann' }
const bob = { id: 'U2', names: ['Bob'], handle: '@bob' }
const otherBob = { id: 'U3', names: ['Robert', 'Bob'] }

test('who was kept by name alone is found among the members, once', async (t) => {
  const pages = [
    { members: [ann, bob], next: '2' },
    { members: [otherBob], next: null },
  ]
  const questions: unknown[] = []
  const { e, hand, item, logged } = await startPeople(
    t,
    {
      members: async (...question) => {
        questions.push(question)
        return pages[question[2] === '2' ? 1 : 0]
      },
      owner: async () => ({ id: 'U9', name: 'Me' }),
    },
    [
      { id: 'm-ann', from: { name: ' ann  Lee' } },
      { id: 'm-two', from: { name: 'Bob' }, account: undefined },
      { id: 'm-handle', from: { name: 'Bob', handle: '@Bob' } },
      { id: 'm-bot', from: { name: 'Ann Lee' }, bot: true },
      { id: 'm-other', from: { name: 'Ann Lee' }, account: 'other' },
    ],
  )
  await hand()
  await hand()

  assert.deepEqual(questions, [
    ['slack', 'acme', null],
    ['slack', 'acme', '2'],
  ])
  const { id, handle, pic } = ann
  assert.deepEqual(item('m-ann')?.from, { name: ' ann  Lee', id, handle, pic })
  assert.deepEqual(
    ['m-two', 'm-handle', 'm-bot', 'm-other'].map((id) => item(id)?.from.id),
    [undefined, 'U2', undefined, undefined],
  )
  assert.equal(item('m-two')?.account, 'acme')
  assert.deepEqual(logged(), ['people: 2 of 2 kept senders matched in acme'])
  assert.deepEqual(
    e.people.list().map((person) => [person.key, person.owner]),
    [
      ['slack:acme:U9', true],
      ['slack:acme:U1', undefined],
      ['slack:acme:U2', undefined],
    ],
  )
})

test('who is behind kept messages is asked until it was said of each', async (t) => {
  const questions: string[] = []
  let broken = true
  const { e, hand, item, logged } = await startPeople(
    t,
    {
      async behind(_service, _account, { id }) {
        questions.push(id)
        if (id === 'b' && broken) throw new Error('down')
        return id === 'a'
          ? { from: { id: 'U1', name: 'Ann' }, people: [bob, ann].map(asPerson) }
          : null
      },
    },
    [
      { id: 'm-a', ref: 'a', at: 3, from: { name: 'Slack', id: 'S' } },
      { id: 'm-b', ref: 'b', at: 2 },
      { id: 'm-mine', ref: 'mine', mine: true },
      { id: 'm-known', ref: 'known', people: [] },
    ],
  )
  await hand()
  broken = false
  await hand()
  await hand()

  assert.deepEqual(questions, ['a', 'b', 'b'])
  assert.deepEqual([item('m-a')?.from.name, item('m-a')?.people?.length], ['Ann', 2])
  assert.deepEqual(item('m-b')?.people, [])
  assert.ok(e.people.get('slack:acme:U2'))
  assert.deepEqual(logged(), [
    'people: who is behind the items kept in acme wasn’t said; the rest wait for the next start',
    'people: 0 of 1 kept items of acme now show who is behind them',
  ])
})

const asPerson = ({ id, names: [name = ''] }: { id: string; names: string[] }) => ({ id, name })

test('a service that can’t say who is behind its messages is asked once', async (t) => {
  let questions = 0
  const behind = async () => void questions++
  const { hand } = await startPeople(t, { behind }, [{ id: 'm-a' }, { id: 'm-b' }])
  await hand()
  await hand()
  assert.equal(questions, 1)
})

test('after an older rule it is asked only whether the person is behind them too', async (t) => {
  const you = { id: 'u9', name: 'Me' }
  const questions: unknown[] = []
  let owner: typeof you | undefined
  const { hand, item, state } = await startPeople(
    t,
    {
      owner: async () => owner,
      async behind(_service, _account, { id, you: whom, people = [] }) {
        questions.push([id, whom?.name])
        return id === 'in'
          ? { people: [...people, { ...you, id: 'U9' }] }
          : { people: [asPerson(bob)] }
      },
    },
    [
      { id: 'm-in', ref: 'in', at: 3, people: [asPerson(ann)] },
      { id: 'm-out', ref: 'out', at: 2, people: [asPerson(ann)] },
      { id: 'm-has', ref: 'has', people: [{ id: 'U9', name: 'Me' }] },
      { id: 'm-unasked', ref: 'unasked' },
    ],
  )
  state.set('people.behind', { 'slack:acme': { v: 1, at: 1 } })
  await hand()
  assert.deepEqual(questions, [])
  owner = you
  await hand()
  await hand()
  assert.deepEqual(questions, [
    ['in', 'Me'],
    ['out', 'Me'],
  ])
  assert.deepEqual(
    item('m-in')?.people?.map(({ id }) => id),
    ['U1', 'U9'],
  )
  assert.deepEqual(
    item('m-out')?.people?.map(({ id }) => id),
    ['U1'],
  )
})

test('an account is handed over soon after the start, and again once it is connected again', async (t) => {
  let connected = ['slack']
  let lists = 0
  const questions: string[] = []
  const { e, inbox, within } = await startInbox(
    t,
    {
      connected() {
        lists++
        return connected
      },
      async behind(_service, _account, { id }) {
        questions.push(id)
        // It is disconnected while it is asked.
        if (questions.length === 1) connected = []
        return null
      },
      person: async () => null,
    },
    { connected: () => connected },
  )
  for (const ref of ['a', 'b']) inbox.items.put(messageOf({ id: `m-${ref}`, ref }))
  within(startBackfill)
  const tell = () => {
    e.events.emit({ kind: 'app', app: 'services', what: 'services' })
    e.events.flush()
  }
  await until(() => questions.length === 1)
  await e.people.settle()
  tell()
  await until(() => lists === 2)
  assert.deepEqual(questions, ['b'])

  connected = ['slack']
  tell()
  await until(() => inbox.items.get('m-a')?.people)
  assert.deepEqual(questions, ['b', 'b', 'a'])
})
