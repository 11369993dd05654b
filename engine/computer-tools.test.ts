import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { useComputerTools } from './computer-tools.ts'

test('the packaged app takes this computer’s Chrome, and nothing else of it', (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-'))
  t.after(() => rmSync(folder, { recursive: true }))
  for (const name of ['google-chrome', 'git', 'npm']) {
    writeFileSync(join(folder, name), '', { mode: 0o755 })
  }
  const packed = { TESSARY_PACKAGED: '1', PATH: folder }
  const env: NodeJS.ProcessEnv = { ...packed }
  useComputerTools(env)
  assert.deepEqual(env, { ...packed, TESSARY_CHROME: join(folder, 'google-chrome') })
})
