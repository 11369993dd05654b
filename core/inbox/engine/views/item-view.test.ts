import assert from 'node:assert/strict'
import { test } from 'node:test'
import { messageOf, startInbox } from '../test-inbox.ts'
import type { InboxItem } from '../types.ts'
import { itemView, markOpened } from './item-view.ts'

test('an item is shown with the twelve messages before it', async (t) => {
  const { within, inbox } = await startInbox(t)
  within(() => {
    const put = (n: number, more: Partial<InboxItem> = {}) =>
      inbox.items.put(messageOf({ id: `m-${n}`, thread: 'web', at: n, text: `${n}`, ...more }))
    for (let n = 80; n < 120; n++) put(n)
    put(108, { mine: true, text: '', attachments: [{ kind: 'file', name: 'plan.pdf', type: '' }] })
    put(109, { account: 'other' })
    const { thread = [], state } = itemView('m-110') ?? {}
    assert.deepEqual(
      thread.map(({ at }) => at),
      [97, 98, 99, 100, 101, 102, 103, 104, 105, 106, 107, 108],
    )
    assert.deepEqual(thread.at(-1), { who: 'You', you: true, at: 108, text: 'plan.pdf' })
    assert.equal(state, 'new')
    assert.deepEqual([itemView('m-108'), itemView('m-0')], [undefined, undefined])
  })
})

test('an answer goes to the sender alone, or to everybody at its place', async (t) => {
  const { within, inbox } = await startInbox(t)
  const answersIn = (more: Partial<InboxItem>) =>
    within(() => itemView(inbox.items.put(messageOf(more)).id)?.answersIn)
  const ann = { name: 'Ann' }
  const places = [
    answersIn({ from: ann, place: '#web' }),
    answersIn({ from: ann, place: 'Ann' }),
    answersIn({ from: { ...ann, email: 'ann@x.org' }, place: 'Inbox' }),
    answersIn({ from: ann, place: 'web', service: 'sentry' }),
  ]
  assert.deepEqual(places, ['#web', undefined, undefined, undefined])
})

test('an item counts as opened from the first time', async (t) => {
  const { e, within, inbox } = await startInbox(t)
  within(() => {
    const read = inbox.items.put(messageOf({ opened: 1 }))
    const unread = inbox.items.put(messageOf())
    markOpened([read, unread])
    const opened = [read, unread].map(({ id }) => inbox.items.get(id)?.opened ?? 0)
    assert.equal(opened[0], 1)
    assert.ok(Math.abs(e.store.now() - (opened[1] ?? 0)) < 60_000)
  })
})
