import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Seen } from '../types/seen.ts'
import { diffOf } from './diff-of.ts'

const coffee: Seen = {
  files: {
    'constructor.ts': '1',
    'engine/index.ts': '1',
    'extension.ts': '1',
    'functions/add.ts': '1',
    'notes.md': '1',
    'ui/index.tsx': '1',
  },
  fns: { 'coffee.add': { says: 'Add a cup', file: 'functions/add.ts' } },
  pages: { 'ui/index.tsx': 'Coffee' },
  routes: ['GET /today'],
  reach: [],
  who: { name: 'Coffee', line: '', logo: '' },
  reads: true,
}

function withFiles(files: Record<string, string>): Seen['files'] {
  return { ...coffee.files, ...files }
}

const { 'ui/index.tsx': _page, ...withoutPage } = coffee.files

for (const [why, before, after, lines] of [
  [
    'all of a new one',
    undefined,
    coffee,
    [
      'Named it Coffee',
      'Made the function coffee.add',
      'Made the route GET /today',
      'Made the page Coffee',
      'Made the file constructor.ts',
    ],
  ],
  ['nothing', coffee, coffee, []],
  [
    'a new route, and not also the file that declares it',
    coffee,
    { ...coffee, routes: ['GET /week'], files: withFiles({ 'engine/index.ts': '2' }) },
    ['Made the route GET /week', 'Took out the route GET /today'],
  ],
  [
    'that file when it declares the same',
    coffee,
    { ...coffee, files: withFiles({ 'engine/index.ts': '2' }) },
    ['Changed the file engine/index.ts'],
  ],
  [
    'a function whose file alone changed',
    coffee,
    { ...coffee, files: withFiles({ 'functions/add.ts': '2', 'notes.md': '2' }) },
    ['Changed the function coffee.add'],
  ],
  [
    'pages alone while it doesn’t read',
    coffee,
    { ...coffee, reads: false, fns: {}, pages: {}, files: withoutPage },
    ['Took out the page Coffee'],
  ],
] as const satisfies [string, Seen | undefined, Seen, string[]][]) {
  test(`a difference tells ${why}`, () => {
    const changes = diffOf(before, after, 5, 2)
    assert.deepEqual(
      changes.map(({ words }) => words),
      lines,
    )
  })
}

test('each change has a key of its own', () => {
  const [, change] = diffOf(undefined, coffee, 5, 2)
  assert.equal(change?.key, '5-2-1-function-coffee.add')
})
