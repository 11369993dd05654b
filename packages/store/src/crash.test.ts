import assert from 'node:assert/strict'
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { busy } from './fixtures/busy-home.ts'
import { notes } from './fixtures/trading-home.ts'
import { openStore } from './open-store.ts'

const KILLS = 6

/** Lets a process write runs from `first` on, and kills it; gives the last one it told of. */
async function killBusy(home: string, first: number) {
  const script = join(import.meta.dirname, 'fixtures/busy-home.ts')
  const child = spawn(process.execPath, [script, home, `${first}`], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  let output = ''
  child.stdout.setEncoding('utf8').on('data', (text) => {
    output += text
  })
  await once(child.stdout, 'data')
  await wait(Math.random() * 60)
  child.kill('SIGKILL')
  await once(child, 'close')
  return Number(output.split('\n').at(-2))
}

test('killed at any moment, a home has every run that was told of, and none in part', async () => {
  const home = mkdtempSync(join(tmpdir(), 'store-crash-'))
  let last = -1
  try {
    for (let kill = 0; kill < KILLS; kill++) {
      last = await killBusy(home, last + 1)
      const store = openStore({ home })
      const { index, data } = store.open(busy)
      const ended = new Set(index.runs.find("state = 'ended'", [], 'id', -1).map((run) => run.id))
      const steps = data.run_steps.sql<{ run: string; n: number }>(
        'select run, count(*) as n from @t group by run',
      )
      const whole = new Set(steps.filter(({ n }) => n === 3).map(({ run }) => run))
      const lost = Array.from({ length: last + 1 }, (_, n) => `run-${n}`).filter(
        (run) => !ended.has(run) || !whole.has(run),
      )
      store.close()
      assert.deepEqual(lost, [])
      assert.equal(whole.size, steps.length)
    }
    assert.ok(last > KILLS)
  } finally {
    rmSync(home, { recursive: true, force: true })
  }
})

test('killed while two rows trade the names of their files, a home keeps both', () => {
  const home = mkdtempSync(join(tmpdir(), 'store-crash-'))
  try {
    const script = join(import.meta.dirname, 'fixtures/trading-home.ts')
    const { signal, stderr } = spawnSync(process.execPath, [script, home], { encoding: 'utf8' })
    assert.equal(signal, 'SIGKILL', stderr)
    const store = openStore({ home })
    const { index, files } = store.open(notes)
    const contents = { rows: index.notes.find('1=1', [], 'id'), files: files.work('Notes').walk() }
    store.close()
    assert.deepEqual(contents, {
      rows: [
        { id: 'a', title: 'two' },
        { id: 'b', title: 'one' },
      ],
      files: ['one.json', 'two.json'],
    })
  } finally {
    rmSync(home, { recursive: true, force: true })
  }
})
