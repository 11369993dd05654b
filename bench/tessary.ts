import { engine, inEngine } from '#packages/engine'
import { tessary } from '../core/tessary/engine/tessary.ts'
import { threadsOf } from '../core/tessary/engine/threads/list.ts'
import { threadsTouched } from '../core/tessary/engine/threads/touched.ts'

/*
 * What phones ask of a computer that has worked for years. A phone lists the threads again whenever
 * one of them changes, so 100 of them over 100,000 runs must cost what they do over 1,000.
 */

const TIMES = 30
const PRESS = { origin: 'button', user: true } as const

const [few, many] = [await threads(1_000), await threads(100_000)]
tell('100 threads over 100,000 runs', many.list, few.list, 'over 1,000')
tell('which threads 100 events touch', many.touched, few.touched, 'over 1,000')

async function threads(count: number) {
  const e = engine({ memory: true, quiet: true, env: {} })
  const n = inEngine(e, tessary)
  n.app = { request: async () => Response.json(null, { status: 404 }) } as never
  const now = e.store.now()
  const runs: string[] = []
  e.store.db.data.exec('begin')
  for (let at = 0; at < count; at++) {
    const session = `s${at}`
    const isNew = count - at <= 1_000
    const change = {
      id: `code:${session}`,
      app: 'code',
      kind: 'change',
      title: 'Cart',
      open: '#/code',
    }
    const run = e.runs.start({
      app: ['code', 'inbox', 'chat'][at % 3] ?? 'chat',
      function: 'code.change',
      origin: 'chat',
      what: `Counting the words of page ${at}`,
      input: { text: 'word '.repeat(50) },
      state: 'worked',
      started: now - (count - at) * 60_000,
      made: at % 3 === 0 ? [change] : [],
    })
    runs.push(run.id)
    if (!isNew || at % 3 !== 0) continue
    e.sessions.open(session, { app: 'code', kind: 'code', title: 'Cart' })
    e.sessions.add({ kind: 'user', session, text: 'Mend the cart' })
    e.sessions.add({ kind: 'assistant', session, text: 'It is mended.' })
  }
  e.store.db.data.exec('commit')

  const events = runs.slice(-100).map((run) => ({ kind: 'step', run, app: 'code' }) as const)
  const from = performance.now()
  await threadsOf(n, PRESS)
  console.log(`the first list over ${count} runs: ${(performance.now() - from).toFixed(2)} ms`)
  const measured = {
    list: await median(() => threadsOf(n, PRESS)),
    touched: await median(() => threadsTouched(n, events)),
  }
  e.close()
  return measured
}

async function median(work: () => unknown) {
  const taken: number[] = []
  for (let n = 0; n < TIMES; n++) {
    const from = performance.now()
    await work()
    taken.push(performance.now() - from)
  }
  return taken.sort((a, b) => a - b)[TIMES >> 1] ?? Number.NaN
}

function tell(what: string, ms: number, floor: number, of: string) {
  const times = (ms / floor).toFixed(1)
  console.log(`${what}: ${ms.toFixed(2)} ms, ${times} times ${of} (${floor.toFixed(2)} ms)`)
}
