import assert from 'node:assert/strict'
import { test } from 'node:test'
import { present } from '#packages/contracts'
import type { WorkingFiles } from '#packages/workflow'
import { changeLine, changesOf } from './changes.ts'

const lines = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, n) => `${from + n}\n`)

for (const [why, before, after, line] of [
  ['the same', 'a\n', 'a\n', 'Nothing changed'],
  ['only a final line break', 'a', 'a\n', 'Changed program.js ±0'],
  ['the first text', undefined, 'a\nb\n', 'Wrote program.js +2'],
  ['gone', 'a\nb', undefined, 'Took out program.js −2'],
  ['a line between others', 'a\nb\nc\n', 'a\nb\nb\nc\n', 'Changed program.js +1'],
  ['lines in another order', '1\na\nb\nc\n2', '1\nc\na\nb\n2', 'Changed program.js +1 −1'],
  [
    'too many to compare one by one, which are counted as a set',
    ['x\n', ...lines(0, 2_100)].join(''),
    [...lines(0, 2_100).reverse(), 'y\n', 'z\n'].join(''),
    'Changed program.js +2 −1',
  ],
] as const) {
  test(`a change in words: ${why}`, () => {
    const files = (text?: string) => present({ 'program.js': text }) as WorkingFiles
    assert.equal(changeLine(changesOf(files(before), files(after))), line)
  })
}

test('the program comes first, then the scripts by path', () => {
  const after = { 'scripts/b.py': '1', 'scripts/B.py': '2', 'program.js': '3' }
  const paths = changesOf({ 'scripts/a.py': '0' }, after).map(({ path }) => path)
  assert.deepEqual(paths, ['program.js', 'scripts/B.py', 'scripts/a.py', 'scripts/b.py'])
})
