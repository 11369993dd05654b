import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ThreadItem } from '../items.ts'
import { isSame, turnsOf } from './turns.ts'

const me = (at: number, more?: object): ThreadItem => ({ kind: 'me', text: 'hi', at, ...more })
const reply = (turn: number, more?: object): ThreadItem => {
  return { kind: 'reply', anchor: `r-${turn}`, turn, markdown: 'Hi.', ...more }
}
const space = (id: string, did: 'joined' | 'left'): ThreadItem => {
  return { kind: 'space', space: { id, name: id }, did }
}
const namesIn = (items: ThreadItem[]) =>
  turnsOf(items).map((turn) => turn.items.map(({ key }) => key).join(' '))

test('a stretch begins with each request, not with words that came while it worked', () => {
  const steered = me(2, { steer: { step: 1 } })
  const items = [me(1), steered, reply(1), me(3), reply(2), reply(3)]
  assert.deepEqual(namesIn(items), ['me-1 me-2 r-1', 'me-3 r-2', 'r-3'])
})

test('a reply keeps its key when it is whole, and no two items share one', () => {
  const live = { kind: 'reply', live: true, turn: 2, markdown: 'H' } as const
  assert.deepEqual(namesIn([me(1), live]), namesIn([me(1), reply(2)]))
  const note: ThreadItem = { kind: 'note', turn: 1, step: { text: 'Stopped', state: 'done' } }
  assert.deepEqual(namesIn([note, note]), ['note-1 note-1~1'])
})

test('only a stretch with something new is drawn again', () => {
  const items = [me(1), reply(1), space('shop', 'joined'), me(2), reply(2)]
  const before = turnsOf(items)
  const after = turnsOf([...items.slice(0, -1), reply(2, { markdown: 'Hi there.' })])
  assert.deepEqual(
    before.map((turn, at) => isSame(turn, after[at] ?? turn)),
    [true, false],
  )
  // The press that takes it out goes away.
  const [first] = turnsOf([...items, space('shop', 'left')])
  assert.equal(before[0] && first && isSame(before[0], first), false)
})
