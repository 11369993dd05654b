import { join } from 'node:path'
import { engine, load, mount, ownCall, server } from '#packages/engine'
import type { Offer } from '#packages/models'

/*
 * What a choice costs in the list of who does each kind of work, which the window reads again at
 * each change: with 300 models added, as much as with 20.
 */

const TIMES = 31

/** An engine with so many models added; `look` reads the list and gives the microseconds a choice. */
async function home(models: number) {
  const e = engine({
    memory: true,
    quiet: true,
    env: { OPENROUTER_API_KEY: 'a-key' },
    fetch: offline,
  })
  const apps = await load([join(import.meta.dirname, '../extensions/models')])
  mount(e, apps)
  const door = server(e, { token: 'a token', apps })
  await e.models.ready()
  const openrouter = e.models.providers.get('openrouter')
  if (!openrouter) throw new Error('OpenRouter isn’t connected')
  for (let n = 0; n < models; n++) e.models.library.add(openrouter, offer(n))

  async function look() {
    const from = performance.now()
    const answer = await door.request('/models/who', {}, ownCall({ origin: 'button', user: true }))
    const text = await answer.text()
    const took = performance.now() - from
    const { rows } = JSON.parse(text) as { rows: { choices: unknown[] }[] }
    return (took * 1000) / rows.reduce((all, { choices }) => all + choices.length, 0)
  }
  return { look, close: e.close }
}

async function offline(): Promise<Response> {
  throw new Error('offline')
}

function offer(n: number): Offer {
  const tokens = { in: 1e-6, out: 2e-6 }
  const price = { usd: 0.004, per: 'message' } as const
  return { id: `acme/model-${n}x`, name: `Model ${n}x`, section: 'text', price, tokens }
}

const [short, long] = [await home(20), await home(300)]
const few: number[] = []
const many: number[] = []
// In turn, so that a busy machine slows down both.
for (let time = 0; time < TIMES; time++) {
  few.push(await short.look())
  many.push(await long.look())
}
const [floor, row] = [median(few), median(many)]
console.log(
  `a choice with 300 models added: ${row.toFixed(1)} µs, ${(row / floor).toFixed(1)} times one with 20`,
)
for (const { close } of [short, long]) close()

function median(taken: readonly number[]): number {
  return taken.toSorted((a, b) => a - b)[taken.length >> 1] ?? Number.NaN
}
