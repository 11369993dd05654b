import assert from 'node:assert/strict'
import { test } from 'node:test'
import { inForce, keptOf, liveOf } from './live.ts'
import type { SessionEntry } from './types.ts'

/** "2 user" is a person’s entry in exchange 2; the place is its id. */
const entriesOf = (...words: string[]) =>
  words.map((word, place) => {
    const [exchange, kind, more] = word.split(' ')
    const fields = more ? Object.fromEntries(new URLSearchParams(more)) : {}
    return { id: `${place}`, exchange: Number(exchange), kind, at: place, ...fields }
  }) as unknown as SessionEntry[]

for (const [why, entries, kept] of [
  ['nothing failed', ['1 user', '1 note', '2 user'], '0 1 2'],
  ['a turn that failed before any tool ran', ['1 user', '1 unlock', '1 failed', '2 user'], '1 3'],
  [
    'a turn that failed after one',
    ['1 user', '1 assistant', '1 call', '1 result', '1 note', '1 lock', '1 failed'],
    '0 1 2 3 5',
  ],
  [
    'a turn that failed with words told to it',
    ['1 user', '1 user steer=', '1 failed', '2 wake', '2 wake steer=', '2 failed'],
    '0 1',
  ],
] as const) {
  test(`what stays of exchanges: ${why}`, () => {
    const ids = keptOf(entriesOf(...entries)).map((entry) => entry.id)
    assert.equal(ids.join(' '), kept)
  })
}

for (const [why, entries, spaces] of [
  ['an unlock', ['1 unlock space=a&text=Attic'], [['a', 'Attic', 'name', 0]]],
  [
    'a second unlock',
    ['1 unlock space=a&by=person', '1 unlock space=a'],
    [['a', 'a', 'person', 0]],
  ],
  [
    'a refresh',
    ['1 unlock space=a&text=Attic', '2 unlock space=a&text=Loft&refreshed=1'],
    [['a', 'Loft', 'name', 0]],
  ],
  [
    'a refresh after the lock',
    ['1 unlock space=a', '1 lock space=a', '2 unlock space=a&refreshed=1'],
    [],
  ],
  [
    'unlocked again',
    ['1 unlock space=a', '1 unlock space=b', '1 lock space=a', '2 unlock space=a'],
    [
      ['b', 'b', 'name', 1],
      ['a', 'a', 'name', 3],
    ],
  ],
] as const) {
  test(`spaces in force: ${why}`, () => {
    const rows = inForce(entriesOf(...entries)).map((one) => [one.space, one.name, one.by, one.at])
    assert.deepEqual(rows, spaces)
  })
}

for (const [why, entries, summary, seen] of [
  ['no summary', ['1 user', '1 assistant'], undefined, '0 1'],
  ['what a summary stands for is gone', ['1 user', '2 user', '2 summary through=0'], '2', '1'],
  ['the latest summary counts', ['1 user', '1 summary through=0', '2 user', '2 summary'], '3', ''],
  ['an earlier one isn’t seen', ['1 user', '2 summary through=0', '3 summary through=0'], '2', ''],
  ['its end isn’t there', ['1 user', '1 summary through=x', '2 user'], '1', '2'],
] as const) {
  test(`the live view: ${why}`, () => {
    const live = liveOf(entriesOf(...entries))
    assert.equal(live.summary?.id, summary)
    assert.equal(live.entries.map((entry) => entry.id).join(' '), seen)
  })
}

test('what a tool showed in a failed turn isn’t shown again', () => {
  const turns = ['1 result images=a.png', '2 call', '2 result images=b.png', '2 failed']
  const { entries } = liveOf(entriesOf(...turns))
  assert.deepEqual(
    entries.map((entry) => 'images' in entry),
    [true, false, false],
  )
})

test('a space unlocked in a failed or folded turn stays in force', () => {
  const live = liveOf(
    entriesOf('1 unlock space=a', '1 user', '2 summary through=1', '2 unlock space=b', '2 failed'),
  )
  assert.deepEqual(
    live.unlocked.map((one) => one.space),
    ['a', 'b'],
  )
})
