import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Friend, Group, TessaryView } from '../views.ts'
import { talksOf, whyClosed } from './talks.ts'

const friend = (handle: string, fields: Partial<Friend> = {}) =>
  ({ handle, state: 'pinned', ...fields }) as Friend
const group = (id: string, fields: Partial<Group>) =>
  ({ id: id.repeat(64), name: id, members: [{}], ...fields }) as Group

const view = {
  friends: [
    friend('ada'),
    friend('bob', { name: 'Abe' }),
    friend('cleo', { state: 'sent' }),
    friend('dan', { state: 'ended', ended: 'left' }),
  ],
  groups: [group('a', { state: 'in' }), group('b', { state: 'removed' })],
  chats: [
    { chat: 'a'.repeat(64), unread: 2, last: 5 },
    { chat: 'dan', unread: 0, last: 9 },
    { chat: 'self', unread: 0, last: null },
  ],
} as unknown as TessaryView

test('who spoke last comes first, and the others by their name', () => {
  assert.deepEqual(
    talksOf(view).map(({ name, unread }) => [name, unread]),
    [
      ['@dan', 0],
      ['a', 2],
      ['@ada', 0],
      ['@cleo', 0],
      ['Abe', 0],
      ['b', 0],
      ['Notes to yourself', 0],
    ],
  )
})

test('one writes to oneself, to friends and in one’s groups alone', () => {
  const chats = ['self', 'ada', 'a'.repeat(64), 'cleo', 'dan', 'b'.repeat(64)]
  assert.deepEqual(
    chats.map((chat) => whyClosed(view, chat)),
    [
      ...[undefined, undefined, undefined],
      'You can write once @cleo has answered.',
      'Left The Tessary.',
      'You were taken out.',
    ],
  )
  const removed = { ...view, removed: { by: 'Desk', v: 2 } }
  assert.match(whyClosed(removed, 'ada') ?? '', /off your list/)
})
