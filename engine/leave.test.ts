import assert from 'node:assert/strict'
import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'

const LEAVES = `
import { open } from 'node:fs/promises'
import { leave } from '${join(import.meta.dirname, 'leave.ts')}'
if (process.argv[1]) open(process.argv[1])
setTimeout(() => leave(3), 50)
`

test('a file that hangs doesn’t keep the process from ending', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'leave-'))
  t.after(() => rmSync(folder, { recursive: true }))
  // Opening a pipe waits for whoever writes into it, as a file of a dead drive does.
  const pipe = join(folder, 'pipe')
  execFileSync('mkfifo', [pipe])
  for (const [files, end] of [
    [[], [3, null]],
    [[pipe], [null, 'SIGKILL']],
  ] as const) {
    const args = ['--input-type=module-typescript', '-e', LEAVES, ...files]
    const child = spawn(process.execPath, args, { stdio: 'inherit' })
    t.after(() => child.kill('SIGKILL'))
    assert.deepEqual(await once(child, 'exit'), end)
  }
})
