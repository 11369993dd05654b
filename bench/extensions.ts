import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { engine, inEngine, load, mount } from '#packages/engine'
import { mineOf } from '../extensions/apps/engine/mine/mine.ts'

/*
 * How long whoever writes an extension waits from a save until it runs, against a Node.js process
 * that does nothing. It must stay under 300 ms, for which a save is waited out, and 15 such starts.
 */

const TIMES = 9
const QUIET_MS = 300

const scratch = mkdtempSync(join(tmpdir(), 'bench-extensions-'))
const folder = join(scratch, 'notes')
const e = engine({ home: join(scratch, 'home'), quiet: true, env: {} })
try {
  mount(e, await load([join(import.meta.dirname, '../extensions/apps')]))
  mkdirSync(join(folder, 'functions'), { recursive: true })
  writeFileSync(join(folder, 'extension.ts'), `export const extension = { id: 'notes', name: 'N' }`)
  save(0)
  await inEngine(e, () => mineOf().add(folder))

  const starts: number[] = []
  const saves: number[] = []
  for (let answer = 1; answer <= TIMES; answer++) {
    starts.push(await milliseconds(() => once(spawn(process.execPath, ['--eval', '0']), 'close')))
    saves.push(await milliseconds(() => runs(answer)))
  }
  const floor = median(starts)
  const ms = median(saves)
  console.log(`Node.js alone       ${floor.toFixed(0)} ms`)
  console.log(
    `a save that runs    ${ms.toFixed(0)} ms, ${((ms - QUIET_MS) / floor).toFixed(1)} starts`,
  )
} finally {
  e.close()
  rmSync(scratch, { recursive: true, force: true, maxRetries: 5 })
}

function save(answer: number) {
  const text = `export const fn = { name: 'notes.count', tier: 'read', says: 'Count',
    effect: ['reads'], run: () => ${answer} }`
  writeFileSync(join(folder, 'functions/count.ts'), text)
}

async function runs(answer: number) {
  save(answer)
  while ((await count()) !== answer) await new Promise((next) => setTimeout(next, 5))
}

/** Undefined while it starts anew. */
async function count() {
  try {
    return (await e.dispatch('notes.count', {}, { origin: 'button', user: true })).data
  } catch {
    return undefined
  }
}

async function milliseconds(work: () => Promise<unknown>) {
  const before = performance.now()
  await work()
  return performance.now() - before
}

function median(times: number[]) {
  return times.sort((one, two) => one - two)[times.length >> 1] ?? Number.NaN
}
