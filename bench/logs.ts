import { join } from 'node:path'
import { engine, load, mount, ownCall, server } from '#packages/engine'
import { Clock } from '#packages/store'

/*
 * What a row of the day’s list costs, which the window reads again at each change: among 10,000
 * runs, three deep, as much as among 100.
 */

const TIMES = 31
const DEEP = 3

// Late in the day, so that all of it is today.
const now = new Date().setHours(23, 0, 0, 0)
Clock.use({ now: () => now })

/** An engine with so many runs today; `look` reads them and gives the microseconds for each. */
async function day(runs: number) {
  const e = engine({ memory: true, quiet: true, env: {} })
  const apps = await load([join(import.meta.dirname, '../extensions/logs')])
  mount(e, apps)
  const door = server(e, { token: 'a token', apps })
  let parent: string | undefined
  e.store.db.data.exec('begin')
  for (let n = 0; n < runs; n++) {
    const run = e.runs.start({
      app: 'lab',
      function: 'lab.run_code',
      origin: 'chat',
      what: `Counting page ${n}`,
      state: 'worked',
      cost: 0.01,
      input: { text: 'word '.repeat(50) },
      started: now - 10_000_000 + n,
      parent: n % DEEP ? parent : undefined,
    })
    parent = run.id
  }
  e.store.db.data.exec('commit')

  async function look() {
    const from = performance.now()
    const answer = await door.request('/logs/today', {}, ownCall({ origin: 'button', user: true }))
    await answer.text()
    return ((performance.now() - from) * 1000) / runs
  }
  return { look, close: e.close }
}

const [short, long] = [await day(100), await day(10_000)]
const few: number[] = []
const many: number[] = []
// In turn, so that a busy machine slows down both.
for (let time = 0; time < TIMES; time++) {
  few.push(await short.look())
  many.push(await long.look())
}
const [floor, row] = [median(few), median(many)]
console.log(
  `a row of today’s list among 10,000: ${row.toFixed(1)} µs, ${(row / floor).toFixed(1)} times one among 100`,
)
for (const { close } of [short, long]) close()

function median(taken: readonly number[]): number {
  return taken.toSorted((a, b) => a - b)[taken.length >> 1] ?? Number.NaN
}
