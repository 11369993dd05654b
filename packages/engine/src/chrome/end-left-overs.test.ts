import assert from 'node:assert/strict'
import { existsSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { endLeftOvers } from './end-left-overs.ts'
import { profilePrefix } from './launch.ts'

/** Above any that a system gives. */
const NOBODY = 99_999_999

test('says how many browsers of others were ended, and nothing when there were none', async () => {
  const lines: unknown[] = []
  const end = () => endLeftOvers({ log: (line) => lines.push(line) }, 'leftovers', 'the Chrome')
  const leave = () => mkdtempSync(join(tmpdir(), profilePrefix('leftovers', NOBODY)))

  const first = leave()
  await end()
  await end()
  leave()
  leave()
  await end()
  assert.ok(!existsSync(first))
  assert.deepEqual(lines, [
    'leftovers: ended the Chrome left running by a process no longer here, and removed its profile',
    'leftovers: ended the Chrome left running by 2 processes no longer here, and removed their profiles',
  ])
})
