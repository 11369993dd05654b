import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { testHome } from '../test-home.ts'
import { lastN, nextN, openedNumbers, setLastN } from './numbers.ts'

test('after a restart numbers still rise, and what was taken isn’t taken again', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'tessary-'))
  t.after(() => rmSync(home, { recursive: true, force: true }))
  const before = await testHome(t, { home })
  before.n.sw.wall = () => 5_000_000
  const numbers = [nextN(before.n, 'a'), nextN(before.n, 'b'), nextN(before.n, 'a')]
  assert.equal(new Set(numbers).size, 3)
  setLastN(before.n, 'a', 7)
  openedNumbers(before.n).set('a', 6)
  before.e.close()

  const { n } = await testHome(t, { home })
  n.sw.wall = () => 1
  assert.ok(nextN(n, 'a') > Math.max(...numbers))
  assert.deepEqual(
    { last: lastN(n, 'a'), opened: openedNumbers(n).get('a') },
    { last: 7, opened: 6 },
  )
})
