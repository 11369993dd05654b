import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Milestone } from '../types/making.ts'
import { foldInto } from './fold-into.ts'
import { wordsOf } from './words-of.ts'

type Did = Milestone['did']

function line(did: Did, at: number, n = 2): Milestone {
  const thing = { kind: 'function', name: 'coffee.add' } as const
  return { ...thing, key: `${at}`, did, words: wordsOf(did, thing), at, n }
}

for (const [before, after, lines] of [
  ['made', 'changed', ['Made the function coffee.add']],
  ['made', 'out', []],
  ['changed', 'out', ['Took out the function coffee.add']],
  ['out', 'made', ['Changed the function coffee.add']],
  ['failed', 'made', ['Couldn’t make the function coffee.add', 'Made the function coffee.add']],
  ['made', 'failed', ['Made the function coffee.add', 'Couldn’t make the function coffee.add']],
] as const) {
  test(`${before}, then ${after} in one turn`, () => {
    const folded = foldInto([line(before, 1)], [line(after, 5)], 2)
    assert.deepEqual(
      folded.map(({ words }) => words),
      lines,
    )
  })
}

test('a line keeps its place and key, and takes the new time', () => {
  const other = { ...line('made', 2), name: 'coffee.list' }
  const folded = foldInto([line('made', 1), other], [line('changed', 5)], 2)
  assert.deepEqual(folded, [{ ...line('made', 1), at: 5 }, other])
})

test('what an earlier turn made has its own line when it goes', () => {
  const folded = foldInto([line('made', 1, 1)], [line('out', 5)], 2)
  assert.deepEqual(
    folded.map(({ did }) => did),
    ['made', 'out'],
  )
})
