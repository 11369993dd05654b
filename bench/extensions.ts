import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { engine, inEngine, load, mount } from '#packages/engine'
import { readBack } from '../extensions/apps/agent/read-back.ts'
import { lookOf } from '../extensions/apps/engine/checks/look-of.ts'
import { typesOf } from '../extensions/apps/engine/checks/types-of.ts'
import { mineOf } from '../extensions/apps/engine/mine/mine.ts'
import { engineAnswer } from '../extensions/apps/engine/pictures/engine-answer.ts'
import { look } from '../extensions/apps/engine/pictures/look.ts'
import { pageFiles } from '../extensions/apps/engine/pictures/page-files.ts'

/*
 * What whoever writes an extension waits for:
 * - from a save until it runs: 300 ms, for which a save is waited out, and 15 starts of a Node.js
 *   process that does nothing;
 * - reading it back: twice the type checker alone;
 * - the page that pictures are drawn on, once: 200 ms; a picture: 1.2 s (TESSARY_CHROME names the
 *   Chrome);
 * - 1 MB of a screen looked through: no timer of the engine more than 50 ms late.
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
  await inEngine(e, measureHello)
} finally {
  e.close()
  rmSync(scratch, { recursive: true, force: true, maxRetries: 5 })
}

/** The example that whoever makes an extension is shown, checked and photographed. */
async function measureHello() {
  const hello = join(scratch, 'hello')
  cpSync(join(import.meta.dirname, '../extensions/apps/agent/example'), hello, { recursive: true })
  const types = await medianOf(() => typesOf(hello))
  const back = await medianOf(() => readBack(hello))
  console.log(
    `read back           ${back.toFixed(0)} ms, ${(back / types).toFixed(1)} times the types`,
  )

  console.log(`the pictures’ page  ${(await milliseconds(pageFiles)).toFixed(0)} ms, once`)
  const takePicture = () =>
    look({ dir: hello, id: 'hello', name: 'Hello', answer: engineAnswer('hello') })
  const { line } = await takePicture()
  console.log(`a picture           ${line ?? `${(await medianOf(takePicture)).toFixed(0)} ms`}`)

  writeFileSync(join(hello, 'ui/large.tsx'), `export const texts = <p>${'>'.repeat(1e6)}</p>`)
  let late = 0
  let before = performance.now()
  const timer = setInterval(() => {
    const now = performance.now()
    late = Math.max(late, now - before - 1)
    before = now
  }, 1)
  const ms = await milliseconds(() => lookOf(hello))
  clearInterval(timer)
  console.log(`1 MB looked through ${ms.toFixed(0)} ms, a timer ${late.toFixed(0)} ms late at most`)
}

async function medianOf(work: () => Promise<unknown>) {
  const times: number[] = []
  for (let time = 0; time < TIMES; time++) times.push(await milliseconds(work))
  return median(times)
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
