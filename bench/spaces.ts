import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { engine, inEngine, load, mount } from '#packages/engine'
import { PROGRAM } from '#packages/programs'
import type { Source } from '#packages/spaces'
import { Clock } from '#packages/store'
import { approve } from '../core/spaces/engine/automations/by-person.ts'
import { makeAutomation } from '../core/spaces/engine/automations/make.ts'
import { spaces } from '../core/spaces/engine/bound.ts'
import { list } from '../core/spaces/engine/records/list.ts'

/*
 * What a space with 1,000 full sources costs to list and to search, and the list of 5 and of 50
 * spaces with 200 of them each, against reading the texts of 1,000 once from the index. Then what
 * 100 automations that wait cost a minute in which nothing happens.
 */

const ROUNDS = 5
const AUTOMATIONS = 100
const MINUTE = 60_000
const WORDS = ['river', 'stone', 'letter', 'garden', 'winter', 'table', 'signal', 'paper', 'harbor']

const home = mkdtempSync(join(tmpdir(), 'tessary-bench-'))
let now = Date.now()
Clock.use({ now: () => now })
const e = engine({ home, quiet: true, env: {} })
try {
  const apps = await load(['core/spaces'])
  await inEngine(e, async () => {
    mount(e, apps)
    for (const app of apps) await app.start?.(e)
    lists()
    await idle()
  })
} finally {
  e.close()
  rmSync(home, { recursive: true, force: true })
}

function lists() {
  fill('Library', 1_000)
  const floor = median(() => spaces().files.sources.all())
  report('list its sources', floor, () => e.spaces.sources.list('Library'))
  report('look, in one source', floor, () => e.spaces.look('Library', 'the source500 of it'))
  report('look, in every source', floor, () => e.spaces.look('Library', 'harbor letter'))
  spaces().files.spaces.clear()
  for (let n = 0; n < 5; n++) fill(`Space ${n}`, 200)
  report('5 spaces', floor, list)
  for (let n = 5; n < 50; n++) fill(`Space ${n}`, 200)
  report('50 spaces', floor, list)
}

async function idle() {
  const { files, state } = spaces()
  for (let n = 0; n < AUTOMATIONS; n++) {
    const record = makeAutomation('Space 0', { want: `Number ${n}` })
    const starts = n % 2 ? "every: '1h'" : "source: 'files'"
    files.automations.home(record).writeBytes(PROGRAM, `when({ ${starts} })\nnotify('Tea')`)
    approve('Space 0', record.name)
  }
  // The first look notes what is there already.
  await pass(MINUTE)
  const before = JSON.stringify(state.all())
  const { user, system } = process.cpuUsage()
  await pass(MINUTE)
  const used = process.cpuUsage({ user, system })
  const ms = (used.user + used.system) / 1_000
  const wrote = JSON.stringify(state.all()) === before ? 'nothing' : 'something'
  console.log(`an idle minute of ${AUTOMATIONS} automations: ${ms.toFixed(0)} ms, wrote ${wrote}`)
}

/** Lets the time go on, with a look at the jobs each second. */
async function pass(ms: number) {
  for (const end = now + ms; now < end; now += 1_000) {
    await e.jobs.tick()
    await new Promise(setImmediate)
  }
}

function fill(space: string, count: number) {
  const { files } = spaces()
  files.spaces.put({ id: space, name: space, topic: '', seed: 'x', made: 1, last: 1 })
  files.sources.batch(() => {
    for (let n = 0; n < count; n++) files.sources.put(sourceOf(space, n))
  })
}

function sourceOf(space: string, n: number): Source {
  const words = Array.from({ length: 6_000 }, (_, at) => WORDS[(at * (n + 7)) % WORDS.length])
  const text = `${words.join(' ').replace(/((?:\S+ ){60})/g, '$1\n\n')}source${n}`
  const id = `${space}-${n}`
  const read = { state: 'read', at: n, refreshedAt: n } as const
  return { id, space, kind: 'note', ref: id, title: id, line: `Note “${id}”`, text, ...read }
}

function report(what: string, floor: number, work: () => unknown) {
  const ms = median(work)
  console.log(`${what}: ${ms.toFixed(0)} ms, ${(ms / floor).toFixed(2)} × reading the texts`)
}

function median(work: () => unknown): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  return times.sort((one, other) => one - other)[Math.floor(ROUNDS / 2)] ?? 0
}
