import assert from 'node:assert/strict'
import { test } from 'node:test'
import { changeDiffs } from './index.ts'

const HUNK = '@@ -1 +1 @@\n-# a\n+# b\n'

for (const [what, changes] of [
  [
    'tells of as it makes them',
    [
      { path: '/p/a.md', kind: { type: 'update' }, diff: HUNK },
      { path: '/p/n.txt', kind: { type: 'add' }, diff: 'one\n' },
      { path: '/p/old.ts', kind: { type: 'update', move_path: '/p/new.ts' }, diff: HUNK },
      { path: '/p/gone.txt', kind: { type: 'delete' }, diff: 'one\n' },
      { path: '/p/silent.txt', kind: { type: 'update' } },
    ],
  ],
  [
    'kept in its session’s file',
    {
      '/p/a.md': { type: 'update', unified_diff: HUNK, move_path: null },
      '/p/n.txt': { type: 'add', content: 'one\n' },
      '/p/old.ts': { type: 'update', unified_diff: HUNK, move_path: '/p/new.ts' },
      '/p/gone.txt': { type: 'delete', content: 'one\n' },
      '/p/silent.txt': null,
    },
  ],
] as const) {
  test(`reads the changes that Codex ${what}`, () => {
    const changed = { kind: 'changed', added: 1, removed: 1 }
    const hunks = [{ a: 1, b: 1, lines: ['-# a', '+# b'] }]
    assert.deepEqual(changeDiffs(changes), [
      { path: '/p/a.md', ...changed, hunks },
      {
        path: '/p/n.txt',
        kind: 'new',
        added: 1,
        removed: 0,
        hunks: [{ a: 1, b: 1, lines: ['+one'] }],
      },
      { path: '/p/new.ts', ...changed, hunks },
      {
        path: '/p/gone.txt',
        kind: 'deleted',
        added: 0,
        removed: 1,
        hunks: [{ a: 1, b: 1, lines: ['-one'] }],
      },
    ])
  })
}
