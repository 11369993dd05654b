import assert from 'node:assert/strict'
import { test } from 'node:test'
import { diffLines } from './diff-lines.ts'
import { filesDiffs, textsDiff } from './texts-diff.ts'

const TEN = Array.from({ length: 10 }, (_, at) => `line ${at + 1}`)

test('each line has its own number, and what didn’t change is folded', () => {
  const after = [...TEN.with(0, 'first'), 'line 11']
  const diff = textsDiff('a.txt', TEN.join('\n'), `${after.join('\n')}\n`)
  assert.deepEqual(
    diffLines(diff?.hunks ?? []).map(({ kind, text, number = '' }) => `${kind} ${number} ${text}`),
    [
      'removed 1 line 1',
      'added 1 first',
      ...['same 2 line 2', 'same 3 line 3', 'same 4 line 4'],
      'gap  3 unchanged lines',
      ...['same 8 line 8', 'same 9 line 9', 'same 10 line 10'],
      'added 11 line 11',
    ],
  )
})

test('hunks of a patch that told no lines are parted, without numbers', () => {
  const hunks = [
    { a: 0, b: 0, lines: ['-old'] },
    { a: 0, b: 0, lines: ['+new'] },
  ]
  assert.deepEqual(
    diffLines(hunks).map(({ kind, number }) => ({ kind, number })),
    [
      { kind: 'removed', number: undefined },
      { kind: 'gap', number: undefined },
      { kind: 'added', number: undefined },
    ],
  )
})

test('of files that came, went and hold no text', () => {
  const before = { 'same.js': 'tea', 'old.js': 'a\nb', 'leaf.png': null }
  const diffs = filesDiffs(before, { 'same.js': 'tea', 'new.js': '', 'leaf.png': 'text' })
  assert.deepEqual(
    diffs.map(({ path, kind, removed, large }) => ({ path, kind, removed, large })),
    [
      { path: 'new.js', kind: 'new', removed: 0, large: undefined },
      { path: 'leaf.png', kind: 'changed', removed: 0, large: true },
      { path: 'old.js', kind: 'deleted', removed: 2, large: undefined },
    ],
  )
})
