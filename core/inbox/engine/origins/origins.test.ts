import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { TessaryError } from '#packages/contracts'
import type { ConnectionsHook, InboxBlock, LoadedConnector } from '#packages/engine'
import type { TestAppOptions } from '#packages/engine/test-app.ts'
import { accountInHand } from '#packages/functions'
import { Clock } from '#packages/store'
import { EVERY_MS } from '../shared.ts'
import { messageOf, startInbox } from '../test-inbox.ts'
import type { InboxItem } from '../types.ts'
import { itemPressed } from './item-pressed.ts'
import { itemViewed } from './item-viewed.ts'

const STARTED = 1e12

/** Shows what it was given, and offers one press that ends the conversation and one that doesn’t. */
const view: InboxBlock['view'] = (item, { story, seen, read }) => ({
  read,
  id: item.id,
  from: item.from,
  story: story.map(({ id }) => id),
  seen,
  presses: {
    archive: { fn: 'slack.archive', input: { thread: item.thread, as: 'fixed' }, ends: true },
    star: { fn: 'slack.star', input: {} },
  },
})

/** An Inbox with a played clock and a Slack that counts how often it is read. */
async function withSlack(
  t: TestContext,
  { drawn = view, ...options }: TestAppOptions & { drawn?: InboxBlock['view'] } = {},
) {
  const clock = { now: STARTED }
  Clock.use({ now: () => clock.now })
  t.after(() => Clock.use(null))
  const slack = { reads: 0, detail: async (): Promise<unknown> => slack.reads }
  const detail = () => {
    slack.reads++
    return slack.detail()
  }
  const app = await startInbox(t, { detail }, options)
  app.e.known.connectors.push({ id: 'slack', inbox: { view: drawn } } as LoadedConnector)
  const put = (id: string, more: Partial<InboxItem> = {}) =>
    app.inbox.items.put(messageOf({ id, thread: 'web', account: 'acme', ...more }))
  return { ...app, clock, slack, put }
}

test('a service is asked about an item once between two looks, and anew after new messages', async (t) => {
  const { within, clock, slack, put } = await withSlack(t)
  put('m-1')
  const openView = async (fresh?: boolean) => {
    const { view, readAt, refreshing } = (await within(() => itemViewed('m-1', fresh))) ?? {}
    return { read: view?.read, readAt, refreshing }
  }
  const first = { read: 1, readAt: STARTED, refreshing: undefined }
  assert.deepEqual(await Promise.all([openView(), openView()]), [first, first])
  clock.now += EVERY_MS - 1
  assert.deepEqual(await openView(), first)

  put('m-2', { at: 2, seen: clock.now })
  assert.deepEqual(await openView(), { ...first, refreshing: true })
  assert.deepEqual(await openView(), { read: 2, readAt: clock.now, refreshing: undefined })
  assert.equal((await openView(true)).read, 3)
  clock.now += EVERY_MS
  assert.equal((await openView()).read, 4)
  assert.equal(slack.reads, 4)
})

test('a view is given the conversation, which counts as opened from then on', async (t) => {
  const { within, inbox, clock, put } = await withSlack(t)
  put('m-1', { from: { name: 'Ann', pic: 'https://slack.test/ann.png' } })
  put('m-2', { at: 2, mine: true })
  put('m-3', { at: 3, opened: 7, place: 'Ops: night' })
  const viewed = await within(() => itemViewed('m-3'))
  const { id, story, seen } = viewed?.view ?? {}
  assert.deepEqual(
    { id, story, seen, of: viewed?.story, chip: viewed?.chip },
    {
      id: 'ref of m-3',
      story: ['ref of m-1', 'ref of m-2', 'ref of m-3'],
      seen: 7,
      of: 'm-3',
      chip: { source: 'slack', name: 'Ops night' },
    },
  )
  assert.deepEqual(
    inbox.items.all().map(({ opened }) => opened),
    [clock.now, undefined, 7],
  )
  const again = await within(() => itemViewed('m-1'))
  assert.deepEqual(again?.view?.from, { name: 'Ann' })
})

test('a chat of hundreds opens at its end, or at the message that was asked for', async (t) => {
  const { within, inbox, put } = await withSlack(t)
  for (let n = 1; n <= 510; n++) put(`m-${n}`, { at: n })
  const ends = async (id: string) => {
    const story = (await within(() => itemViewed(id)))?.view?.story as string[]
    return [story.length, story.at(-1)]
  }
  assert.deepEqual(await ends('m-400'), [500, 'ref of m-510'])
  assert.deepEqual(await ends('m-3'), [3, 'ref of m-3'])
  assert.equal(inbox.items.count("json_extract(json, '$.opened') is null"), 0)
})

test('a service that fails, or can’t be drawn, leaves what the Inbox kept', async (t) => {
  const { within, slack, put, e } = await withSlack(t)
  put('m-1')
  slack.detail = async () => {
    throw new TessaryError('Signed out.')
  }
  const failed = await within(() => itemViewed('m-1'))
  assert.deepEqual(
    { said: failed?.said, read: failed?.view?.read, readAt: failed?.readAt },
    {
      said: 'Slack didn’t answer, so this shows what Inbox kept: Signed out.',
      read: null,
      readAt: undefined,
    },
  )

  const [known] = e.known.connectors
  if (known?.inbox) {
    known.inbox.view = () => {
      throw new Error('odd')
    }
  }
  const undrawn = await within(() => itemViewed('m-1'))
  assert.deepEqual(
    { view: undrawn?.view, said: undrawn?.said, state: undrawn?.state },
    { view: null, said: undefined, state: 'new' },
  )
})

test('an item that goes while its service is asked is gone', async (t) => {
  const { within, inbox, slack, put } = await withSlack(t)
  put('m-1')
  slack.detail = async () => inbox.items.del('m-1')
  assert.equal(await within(() => itemViewed('m-1')), undefined)
  assert.deepEqual(inbox.items.all(), [])
})

test('a press calls its function as the person, and may end the conversation', async (t) => {
  const { e, within, inbox, slack, put, add } = await withSlack(t)
  e.hooks.connections = {
    accounts: (id) => (id === 'slack' ? ['other', 'acme'] : undefined),
  } as ConnectionsHook
  const calls: object[] = []
  const marked: unknown[] = []
  let state = 'needs_you'
  add('slack.archive', (input) => {
    calls.push({ ...input, for: accountInHand('slack') })
    return { state, summary: 'Archived' }
  })
  add('inbox.mark', (input) => {
    marked.push(input)
    return { summary: 'Done' }
  })
  put('m-1')
  put('m-2', { at: 2, mine: true })
  put('m-3', { at: 3 })
  put('m-4', { at: 4, state: 'done' })

  await within(() => itemViewed('m-3'))
  const picked = { add: ['a'], text: 'Hi', as: 'mine', account: 'other', odd: [1], more: {} }
  const { card, view: after } = await within(() => itemPressed('m-3', 'archive', picked))
  assert.deepEqual(
    { summary: card.summary, read: after?.view?.read, reads: slack.reads, marked },
    { summary: 'Archived', read: 2, reads: 2, marked: [] },
  )
  assert.deepEqual(calls, [{ add: ['a'], text: 'Hi', as: 'fixed', thread: 'web', for: 'acme' }])
  state = 'done'
  await Promise.all([1, 2].map(() => within(() => itemPressed('m-3', 'archive', 'odd'))))
  assert.equal(calls.length, 2, 'pressed twice in a row, it is done once')
  assert.deepEqual(marked, [{ item: ['m-1', 'm-3'], as: 'done' }])

  for (const [id, press, status, line] of [
    ['m-0', 'archive', 404, 'There is no such message.'],
    ['m-3', 'toString', 409, 'Slack has no toString on this now.'],
  ] as const) {
    await assert.rejects(() => within(() => itemPressed(id, press)), { status, line })
  }
  assert.equal(inbox.views.get('m-3')?.readAt, STARTED)
  await assert.rejects(() => within(() => itemPressed('m-3', 'star')), { status: 404 })
  assert.equal(inbox.views.get('m-3'), null)
})

test('what was being read before a press isn’t kept after it', async (t) => {
  const { within, slack, put, add } = await withSlack(t)
  put('m-1')
  await within(() => itemViewed('m-1'))
  const slow = Promise.withResolvers<unknown>()
  slack.detail = () => slow.promise
  const stale = within(() => itemViewed('m-1', true))
  slack.detail = async () => 'after'
  add('slack.star', () => ({ summary: 'Starred' }))
  await within(() => itemPressed('m-1', 'star'))
  slow.resolve('before')
  await stale
  assert.equal((await within(() => itemViewed('m-1')))?.view?.read, 'after')
})

test('a replay asks no service', async (t) => {
  const { within, slack, put } = await withSlack(t, { flow: 'replay' })
  put('m-1')
  const viewed = await within(() => itemViewed('m-1'))
  assert.deepEqual({ read: viewed?.view?.read, reads: slack.reads }, { read: null, reads: 0 })
})
