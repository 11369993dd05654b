import { events } from '#packages/events'
import { ledger } from '#packages/models'
import { runs } from '#packages/runs'
import { openStore } from '#packages/store'

/*
 * What every paid call waits for: the question whether a provider’s monthly limit leaves room for
 * it, over a month of 50,000 paid runs and as many older ones. It should stay under 2 ms. Only the
 * first question of an engine, or of a month, sums all runs.
 */

const RUNS = 50_000
const TIMES = 101

const store = openStore({ home: '/bench-spending', memory: true })
const all = runs(store, events())
const spending = ledger(store, all.sums)
spending.paidFrom(() => [
  { id: 'openrouter', name: 'OpenRouter', limit: { kind: 'fixed', usd: 1_000_000 } },
])
fill()

const last = all.start({ app: 'inbox', function: 'inbox.judge', origin: 'app', what: 'The last' })
const charge = () => all.cost(last.id, 0.001)
for (const [what, before, question] of [
  ['a bare query', charge, () => all.query('select 1')],
  ['on one provider', charge, () => spending.canSpend(0.01, 'openrouter')],
  ['on one close to its limit', charge, () => spending.canSpend(1_000_000, 'openrouter')],
  ['in all', charge, () => spending.canSpend(0.01)],
  ['writing a cost', undefined, charge],
  ['the month by provider', charge, () => spending.byProvider()],
] as const) {
  console.log(`${what.padEnd(32)}${milliseconds(question, before).toFixed(3)} ms`)
}
store.close()

function fill() {
  const month = spending.monthStart()
  store.db.data.exec('begin')
  for (let n = -RUNS; n < RUNS; n++) {
    all.start({
      app: 'inbox',
      function: 'inbox.judge',
      origin: 'app',
      what: `Judging message ${n}`,
      input: { text: 'word '.repeat(50) },
      started: month + n * 1000,
      state: 'worked',
      provider: 'OpenRouter',
      cost: 0.0123,
    })
  }
  store.db.data.exec('commit')
}

/** The median. */
function milliseconds(work: () => unknown, before?: () => void) {
  const times = Array.from({ length: TIMES }, () => {
    before?.()
    const from = performance.now()
    work()
    return performance.now() - from
  })
  return times.sort((a, b) => a - b)[TIMES >> 1] ?? Number.NaN
}
