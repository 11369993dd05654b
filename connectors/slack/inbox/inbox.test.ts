import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ViewItem, ViewStore } from '#packages/engine'
import type { DetailReaction, ThreadDetail } from '../reader/thread.ts'
import type { EventItem } from './event-item.ts'
import { inbox } from './index.ts'

const link = 'https://acme.slack.com/archives/C1/p1700000000000200?thread_ts=1700000000.000100'

const keptItem = (id: string, more: Partial<ViewItem> = {}): ViewItem => ({
  id,
  service: 'slack',
  thread: 'D1',
  place: 'Grace',
  story: 'dm',
  kind: 'message',
  link,
  at: 5,
  text: id,
  from: { name: 'Grace', pic: '/kept' },
  ...more,
})

test('a direct message as it is now, and as it was kept', () => {
  const story = [keptItem('D1/1700000000.000000', { fresh: true })]
  const [item] = story as [ViewItem]
  const store: ViewStore = { story, seen: 7, read: null, face: (who) => who && `/face/${who}` }
  const common = { origin: 'slack', kind: 'dm', place: 'Grace' }
  const grace = { name: 'Grace', pic: '/kept' }
  const entry = { id: item.id, who: grace, at: 5, text: item.id, reactions: [], fresh: true }
  assert.deepEqual(inbox.view?.(item, store), {
    ...common,
    messages: [entry],
    reacted: false,
    whole: false,
  })

  const file = { kind: 'picture', name: 'a.png', type: 'png' } as const
  const reactions: DetailReaction[] = [
    { name: 'wave::skin-tone-3', count: 2, by: ['Grace', 'Bo'], mine: true },
    { name: 'our-own', count: 1, by: [] },
  ]
  const message = { name: 'Grace', user: 'U2', text: 'Tea?', reactions: [], attachments: [] }
  const read: ThreadDetail = {
    kind: 'dm',
    messages: [
      { ...message, id: item.id, at: 5, reactions },
      { ...message, id: 'D1/1700000001.000000', at: 8, attachments: [{ ...file, thumb: 'x' }] },
      { ...message, id: 'D1/1700000002.000000', at: 9, user: 'U1', name: 'Ada', mine: true },
    ],
  }
  const who = { name: 'Grace', pic: '/face/U2' }
  assert.deepEqual(inbox.view?.(item, { ...store, read }), {
    ...common,
    messages: [
      {
        ...entry,
        text: 'Tea?',
        reactions: [
          { emoji: '👋🏼', count: 2, by: 'Grace and Bo', mine: true },
          { emoji: ':our-own:', count: 1 },
        ],
      },
      {
        id: 'D1/1700000001.000000',
        who,
        at: 8,
        text: 'Tea?',
        reactions: [],
        attachments: [file],
        fresh: true,
      },
      {
        id: 'D1/1700000002.000000',
        at: 9,
        text: 'Tea?',
        reactions: [],
        who: { name: 'Ada', pic: '/face/U1', you: true },
      },
    ],
    reacted: true,
    whole: true,
    presses: {
      react: { fn: 'slack.add_reaction', input: {} },
      unread: {
        fn: 'slack.change_read',
        input: { channel: 'D1', ts: '1700000000.999999' },
      },
    },
  })
})

const first = {
  ref: 'C1/1700000000.000100',
  from: { name: 'Ada' },
  at: 1,
  link: 'first',
  mine: true,
}
const message = (more: Partial<EventItem>): EventItem => ({
  ref: 'C1/1700000000.000200',
  thread: 'C1/1700000000.000200',
  story: 'thread',
  from: { name: 'Grace' },
  text: 'Tea?',
  place: '#web',
  at: 2,
  link,
  kind: 'message',
  others: () => [first],
  ...more,
})
const raised = (item: EventItem, you?: { id: string }) =>
  Object.entries(inbox.events ?? {}).flatMap(([key, { raises }]) => {
    const fields = raises?.(item as unknown as Record<string, unknown>, you)
    return fields ? [[key, fields] as const] : []
  })

for (const [why, item, key, filters] of [
  ['a channel’s message', {}, 'slack.message', { in: '#web', you: false }],
  [
    'a mention that only the account’s own id tells',
    { facts: { mentions: [{ id: 'U1' }] } },
    'slack.message',
    { in: '#web', you: true },
  ],
  [
    'a reply in a thread of the person',
    { thread: first.ref },
    'slack.reply',
    { in: '#web', you: true },
  ],
  [
    'a reply in a direct message',
    { ref: 'D1/1.2', thread: 'D1/1.1', place: 'Grace' },
    'slack.dm',
    { in: 'DM', you: true },
  ],
  [
    'a bot’s message',
    { bot: true, from: { name: 'hook' } },
    'slack.message',
    { in: '#web', you: false, bot: true, from: ['hook', ''] },
  ],
] as const) {
  test(`${why} raises ${key}`, () => {
    const [[name, { $filters } = {}] = [], ...others] = raised(message(item as object), {
      id: 'U1',
    })
    assert.deepEqual({ name, others }, { name: key, others: [] })
    assert.deepEqual($filters, { bot: false, from: '', file: [], ...filters })
  })
}

test('a reply tells whose thread it is in', () => {
  const [[, said] = []] = raised(message({ thread: first.ref }))
  assert.deepEqual(said?.thread, {
    link: 'https://acme.slack.com/archives/C1/p1700000000000100',
    by: { name: 'Ada', handle: null, you: true },
    you: true,
  })
})
