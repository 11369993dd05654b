import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testFolder } from '../test-folder.ts'
import { piecesLine, screenOf } from './screen-of.ts'

test('a screen that bundles tells what it exports', async (t) => {
  const folder = testFolder(t, {
    'ui/index.tsx': `import { Row } from '@tessary/ui'
      /*! Somebody’s library */
      export function Shelf() { return <Row /> }
      export { Shelf as Side }
      export default () => null`,
  })
  const result = await screenOf(folder, 'coffee')
  assert.deepEqual(result, { ok: true, exports: ['Shelf', 'Side', 'default'] })
})

test('one that doesn’t tells each place', async (t) => {
  const folder = testFolder(t, {
    'ui/index.tsx': `import './one.ts'\nimport './two.ts'\nexport default 1`,
  })
  const result = await screenOf(folder, 'coffee')
  assert.deepEqual(result, {
    ok: false,
    lines: [
      'ui/index.tsx:1: Could not resolve "./one.ts"',
      'ui/index.tsx:2: Could not resolve "./two.ts"',
    ],
    more: 0,
  })
})

test('an extension without a screen has none to check', async (t) => {
  assert.equal(await screenOf(testFolder(t, { 'extension.ts': '' }), 'coffee'), undefined)
})

for (const [names, line] of [
  [['default'], 'the default only'],
  [['Side', 'Shelf', 'default'], 'the default, a Shelf, a Side'],
  [['Shelf', 'Side'], 'a Shelf, a Side, no default, so the middle of its window is empty'],
  [[], 'no default, so the middle of its window is empty'],
] as const) {
  test(`exports ${names.join(', ') || 'nothing'}`, () => assert.equal(piecesLine([...names]), line))
}
