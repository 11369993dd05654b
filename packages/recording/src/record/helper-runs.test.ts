import assert from 'node:assert/strict'
import { execFile } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { promisify } from 'node:util'
import { writeWrapper } from '../folder/bin-script.ts'
import { stopwatch } from '../folder/replay-clock.ts'
import { filesIn } from '../folder/seal.ts'
import { Mask } from '../mask/mask.ts'
import { exchanges } from './exchanges.ts'
import { helperRuns } from './helper-runs.ts'

/** Writes a file that is named after a person, and tells of it when it is there. */
const PROGRAM = `
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
const file = 'Ada Lovelace.txt'
if (existsSync(file)) console.log(readFileSync(file, 'utf8'))
else writeFileSync(file, 'A letter to Ada Lovelace')
`

test('what a helper did behind a mask names the demo person, and plays again', async (t) => {
  const dir = mkdtempSync(join(tmpdir(), 'helper-runs-'))
  t.after(() => rmSync(dir, { recursive: true, maxRetries: 5 }))
  const folderOf = (path: string) => {
    mkdirSync(join(dir, path), { recursive: true })
    return join(dir, path)
  }
  const twice = async (bin: string, cwd: string) => {
    const run = async () => {
      const running = promisify(execFile)(bin, ['app-server'], { cwd })
      running.child.stdin?.end()
      return (await running).stdout
    }
    return [await run(), await run()]
  }
  const program = join(dir, 'program.mjs')
  writeFileSync(program, `#!${process.execPath}\n${PROGRAM}`, { mode: 0o755 })
  const mask = new Mask({ rows: [{ kind: 'value', real: ['Ada Lovelace'], demo: ['Mira Sol'] }] })
  const [home, flow] = [folderOf('home'), folderOf('flow')]

  const runs = helperRuns(home, mask)
  const started = Date.now()
  const printed = await twice(runs.wrapperOf('codex', program), folderOf('home/letters'))
  assert.deepEqual(printed, ['', 'A letter to Mira Sol\n'])
  runs.keep(started, { dir: flow, options: { home, mask }, exchanges: exchanges(stopwatch()) })
  runs.end()
  const texts = filesIn(flow).map((path) => readFileSync(join(flow, path), 'utf8'))
  assert.doesNotMatch(texts.join('\n'), /Ada/)

  const [other, state] = [folderOf('other'), folderOf('state')]
  const config = { recording: flow, state, helper: 'codex', home: other, factor: 1, wait: false }
  const letters = folderOf('other/letters')
  assert.deepEqual(await twice(writeWrapper(state, config), letters), printed)
  assert.deepEqual(readdirSync(letters), ['Mira Sol.txt'])
})
