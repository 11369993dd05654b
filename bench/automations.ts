import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { parse } from 'acorn'
import { runsIn } from '#packages/programs'
import { diskFiles, makeId } from '#packages/store'
import { compile, type RunWorld, runGraph, type WorldFn } from '#packages/workflow'

/*
 * What automations cost as they grow.
 *
 * Compiling a program of 300 lines, which a maker agent waits for at each of its saves and a screen
 * at each look. It can’t take less than parsing the text does, which is measured beside it; more
 * than 20 ms would be felt.
 *
 * An item of an `each`, which must cost the same among 10,000 as among 10.
 *
 * Reading an automation’s last ten runs, which a screen does at each look, after 10 and after 5,000.
 */

const functions: Record<string, WorldFn> = {
  'web.read': { params: { url: { type: 'any' } }, changes: false },
}

benchCompile()
await benchItems()
benchRuns()

function benchCompile(): void {
  const program = [
    "const start = param('start', { description: 'Where to begin' })",
    "const page0 = call('web.read', { url: start })",
    ...Array.from({ length: 74 }, (_, n) => [
      `const page${n + 1} = call('web.read', { url: (await page${n}).next })`,
      `if ((await page${n}).state === 'new') {`,
      `  notify(\`Found \${(await page${n}).title}\`)`,
      '}',
    ]).flat(),
    'out(await page74)',
  ].join('\n')
  graphOf(program)

  const options = { ecmaVersion: 'latest', sourceType: 'module', locations: true } as const
  const parsing = timed(() => parse(program, { ...options, allowAwaitOutsideFunction: true }))
  const compiling = timed(() => compile(program, functions))
  console.log(
    `compile ${program.split('\n').length} lines: ${compiling.toFixed(1)} ms, ${(compiling / parsing).toFixed(1)} times its parsing`,
  )
}

async function benchItems(): Promise<void> {
  const FEW = 10
  const MANY = 10_000
  const graph = graphOf(`const urls = param('urls', { description: 'Pages', list: true })
const all = each(urls, (url) => {
  const page = call('web.read', { url })
  return (await page).url
})
out(await all)`)
  const world: RunWorld = { functions, run: async (_, data) => ({ ok: true, data }) }

  /** Microseconds for one item, of as many lists of this length as have `MANY` items. */
  async function anItemAmong(items: number): Promise<number> {
    const values = { urls: Array.from({ length: items }, (_, n) => n) }
    const from = performance.now()
    for (let ran = 0; ran < MANY; ran += items) await runGraph({ graph, values, cwd: '/', world })
    return ((performance.now() - from) * 1000) / MANY
  }

  const few: number[] = []
  const many: number[] = []
  // In turn, so that a busy machine slows down both.
  for (let time = 0; time < 25; time++) {
    few.push(await anItemAmong(FEW))
    many.push(await anItemAmong(MANY))
  }
  const ratio = median(many) / median(few)
  console.log(
    `an item among ${MANY}: ${median(many).toFixed(1)} µs, ${ratio.toFixed(1)} times one among ${FEW}`,
  )
}

function benchRuns(): void {
  const FEW = 10
  const MANY = 5_000
  const trace = Array.from({ length: 200 }, (_, at) => ({ at, event: 'node_started', id: 'page' }))
  const root = mkdtempSync(join(tmpdir(), 'automations-'))

  function aLookAfter(runs: number): number {
    const folder = diskFiles(join(root, String(runs)))
    for (let ran = 0; ran < runs; ran++) {
      const id = makeId('run')
      folder.writeJson(`runs/${id}.json`, { id, trace })
    }
    return timed(() => runsIn(folder).take(FEW).toArray())
  }

  const [few, many] = [aLookAfter(FEW), aLookAfter(MANY)]
  rmSync(root, { recursive: true })
  console.log(
    `a look after ${MANY} runs: ${many.toFixed(1)} ms, ${(many / few).toFixed(1)} times one after ${FEW}`,
  )
}

function graphOf(program: string) {
  const result = compile(program, functions)
  if (!result.ok) throw new Error(result.error)
  return result.graph
}

function timed(work: () => void): number {
  const times = Array.from({ length: 200 }, () => {
    const from = performance.now()
    work()
    return performance.now() - from
  })
  return median(times)
}

function median(taken: readonly number[]): number {
  return taken.toSorted((a, b) => a - b)[taken.length >> 1] ?? Number.NaN
}
