import assert from 'node:assert/strict'
import { test } from 'node:test'
import { messageOf, startInbox } from '../test-inbox.ts'
import type { InboxItem, OrganizeList } from '../types.ts'
import { labelsOf } from './labels.ts'
import { newList } from './new-list.ts'
import { storyEarlier } from './story-card.ts'

const ids = ({ rows }: OrganizeList) => rows.map(({ id }) => id)

/** An Inbox with these messages, by id; the later ones are newer. */
async function filled(
  t: Parameters<typeof startInbox>[0],
  items: Record<string, Partial<InboxItem>>,
) {
  const app = await startInbox(t)
  for (const [index, [id, item]] of Object.entries(items).entries()) {
    app.inbox.items.put(messageOf({ id, at: 995 + index, ...item }))
  }
  return app
}

test('New shows a story as one row, its newest waiting message', async (t) => {
  const thread = 'a thread'
  const { within } = await filled(t, {
    'm-1': { thread, subject: 'Launch', from: { name: 'Ann' } },
    'm-2': { thread, from: { name: 'Bob' } },
    'm-3': { thread, mine: true },
    'm-4': { thread, from: { name: 'Bob' } },
    'm-5': { thread, from: { name: 'Cy' }, text: 'x'.repeat(700) },
    'm-6': { thread, account: 'another' },
    'm-7': { thread, state: 'done' },
    'm-8': { thread: '' },
    'm-9': { thread: '' },
    'm-91': { thread: undefined },
    'm-92': { thread: undefined },
  })
  within(() => {
    const list = newList()
    assert.deepEqual(ids(list), ['m-92', 'm-91', 'm-9', 'm-8', 'm-6', 'm-5'])
    // Its newest message is done, so the story holds nothing new.
    assert.deepEqual({ total: list.total, fresh: list.fresh }, { total: 6, fresh: 5 })
    const [row] = list.rows.slice(-1)
    assert.equal(row?.text, `${'x'.repeat(599)}…`)
    const { id, head, earlier, newest, fresh } = row?.story ?? {}
    assert.deepEqual(
      { id, title: head?.title, earlier, newest: newest?.id, fresh },
      {
        id: 'm-1',
        title: 'Launch',
        earlier: { count: 4, faces: [{ name: 'Bob' }, { name: 'You' }, { name: 'Cy' }] },
        newest: 'm-7',
        fresh: false,
      },
    )
    assert.deepEqual(
      storyEarlier('m-4')?.map((message) => [message.id, message.who]),
      [
        ['m-2', 'Bob'],
        ['m-3', 'You'],
        ['m-4', 'Bob'],
        ['m-5', 'Cy'],
      ],
    )
    assert.equal(storyEarlier('m-9'), undefined)
  })
})

test('a story whose newest message isn’t in New is there once', async (t) => {
  const fold = { by: 'you', label: 'Bills' }
  const { within, inbox } = await filled(t, {
    'm-1': { thread: 'answered' },
    'm-2': { thread: 'answered' },
    'm-3': { thread: 'answered', mine: true },
    'm-4': { thread: 'folded', opened: 1 },
    'm-5': { thread: 'folded', fold },
    'm-6': { thread: 'later' },
    'm-7': { thread: 'later', state: 'snoozed', until: 1e17 },
  })
  within(() => {
    const list = newList()
    assert.deepEqual(ids(list), ['m-6', 'm-4', 'm-2'])
    // What was folded is new there; what was snoozed, or the person’s own, is not.
    assert.deepEqual(
      { total: list.total, fresh: list.fresh, left: list.left },
      { total: 3, fresh: 1, left: 0 },
    )
    inbox.items.put(messageOf({ id: 'm-8', at: 2_000 }))
    assert.equal(newList().total, 4)
  })
})

test('folded messages leave New for their label, each on its own', async (t) => {
  const fold = (label: string, section?: string) => ({ fold: { by: 'you', label, section } })
  const { within, inbox } = await filled(t, {
    'm-1': { thread: 'a', ...fold('Bills', 'Rent') },
    'm-2': { thread: 'a', ...fold('Bills', 'Rent'), opened: 1 },
    'm-3': { thread: 'a' },
    'm-4': fold('Bills', 'Gas'),
    'm-5': fold('Bills'),
    'm-6': { ...fold('Trips'), state: 'snoozed', until: 1e17 },
    'm-7': { ...fold('Old'), state: 'done' },
  })
  within(() => {
    assert.deepEqual(ids(newList()), ['m-3'])
    const bills = newList({ label: 'Bills' })
    assert.deepEqual(ids(bills), ['m-5', 'm-4', 'm-2', 'm-1'])
    assert.deepEqual(bills.rows.at(-1)?.folded, { label: 'Bills', section: 'Rent' })
    assert.equal(bills.rows.at(-1)?.story, undefined)
    assert.deepEqual(ids(newList({ label: 'Bills', section: 'Rent' })), ['m-2', 'm-1'])
    const rent = [
      { name: 'Rent', count: 2 },
      { name: 'Gas', count: 1 },
    ]
    const lines = [
      { label: 'Bills', count: 4, fresh: 3, sections: rent },
      { label: 'Trips', count: 0, fresh: 0, sections: [] },
    ]
    assert.deepEqual([labelsOf(inbox.e.store.now()), bills.labels], [lines, lines])
  })
})

test('For You shows what was picked, and New’s origins', async (t) => {
  const foryou = { by: 'au-1', why: 'You asked', at: 1 }
  const { within } = await filled(t, {
    'm-1': { thread: 'a', foryou },
    'm-2': { thread: 'a' },
    'm-3': { service: 'github', from: { name: '' }, foryou: { by: 'you', at: 1 } },
    'm-4': { foryou, state: 'done' },
    'm-5': { service: 'github', bot: true, from: { name: 'CI' }, mentionsYou: true },
  })
  within(() => {
    const list = newList({ foryou: true, label: 'Bills' })
    assert.deepEqual(
      list.rows.map(({ id, who, why, by, story }) => ({ id, who, why, by, story: story?.id })),
      [
        { id: 'm-3', who: 'GitHub', why: undefined, by: 'you', story: undefined },
        { id: 'm-1', who: 'Ann', why: 'You asked', by: 'au-1', story: 'm-1' },
      ],
    )
    const { foryou: isForYou, label, total, fresh, origins } = list
    assert.deepEqual(
      { isForYou, label, total, fresh, origins },
      {
        isForYou: true,
        label: null,
        total: 2,
        fresh: 2,
        origins: [
          { id: 'github', name: 'GitHub', count: 2, fresh: 2 },
          { id: 'slack', name: 'Slack', count: 1, fresh: 1 },
        ],
      },
    )
  })
})

test('a list is paged by time and id, and counted whole', async (t) => {
  const { within, inbox } = await startInbox(t)
  within(() => {
    for (let n = 0; n < 210; n++) {
      const service = n % 3 ? 'slack' : 'gmail'
      const id = `m-${String(n).padStart(3, '0')}`
      inbox.items.put(messageOf({ id, service, at: 5, opened: n < 200 ? 1 : undefined }))
    }
    const pages = [undefined, 0, 500].map((limit) => newList({ limit }))
    assert.deepEqual(
      pages.map(({ rows, left, next }) => [rows.length, left, next]),
      [
        [50, 160, '5.m-160'],
        [1, 209, '5.m-209'],
        [200, 10, '5.m-010'],
      ],
    )
    const rest = newList({ before: pages[2]?.next })
    assert.deepEqual([ids(rest)[0], rest.left, rest.next], ['m-009', 0, undefined])

    const mail = newList({ origin: 'gmail', before: 'odd' })
    const { total, fresh, origins } = mail
    assert.deepEqual(
      { total, fresh, origins },
      {
        total: 70,
        fresh: 3,
        origins: [
          { id: 'slack', name: 'Slack', count: 140, fresh: 7 },
          { id: 'gmail', name: 'Gmail', count: 70, fresh: 3 },
        ],
      },
    )
  })
})

test('an account whose history is read back says how far it is', async (t) => {
  const { within, inbox } = await startInbox(t)
  const back = { since: 0, started: 30 * 86_400_000, from: null, read: 1234, about: 5000 }
  within(() => {
    inbox.looks.put({ id: 'slack:acme', service: 'slack', account: 'acme', since: 1, at: 1, back })
    inbox.looks.put({
      id: 'gmail',
      service: 'gmail',
      since: 1,
      at: 1,
      back: { ...back, about: null },
    })
    assert.deepEqual(
      newList().paging.map(({ line }) => line),
      ['acme: reading 30 days: 1,234 of about 5,000', 'Gmail: reading 30 days: 1,234 so far'],
    )
  })
})
