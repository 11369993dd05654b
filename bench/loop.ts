import {
  type AgentDeps,
  defineAgent,
  defineTool,
  type LoopMessage,
  record,
  turn,
} from '#packages/agent'
import type { Card } from '#packages/contracts'
import { events } from '#packages/events'
import { registry } from '#packages/functions'
import { runs } from '#packages/runs'
import { openStore } from '#packages/store'

/*
 * What an agent adds to each of a model’s answers: one round of the loop, with a call, on a chat
 * of 10 and of 500 turns with 10 calls each. A round must cost the same however long the chat is,
 * whether it is sent from its summary on or whole. Of the whole chat, only writing down what the
 * model is sent may grow, so its JSON is measured beside it.
 */

const ROUNDS = 200
const CALLS = 10
/** What a folded chat is still sent. */
const KEPT = 5

const agent = defineAgent({
  name: 'bench',
  owner: 'bench',
  role: 'agent',
  runners: ['builtin'],
  session: 'bench',
  directives: () => 'You are measured.',
  empty: {},
  tools: [
    defineTool({
      name: 'look_up',
      says: 'Looks it up',
      schema: { type: 'object' },
      run: async () => 'found '.repeat(50),
    }),
  ],
  allow: [],
  writes: [],
})

/** Milliseconds of one round, and of writing the JSON of its messages. */
async function round(turns: number, folded: boolean) {
  const store = openStore({ memory: true })
  const all = runs(store, events())
  const chat = record(store)
  fill(chat, turns, folded)
  let asked = 0
  let from = 0
  const taken: number[] = []
  let last: LoopMessage[] = []
  const deps: AgentDeps = {
    record: chat,
    runs: all,
    registry: registry(),
    dispatch: async (): Promise<Card> => ({ state: 'done', summary: '', made: [], run: '' }),
    // Measured against a window that it never outgrows.
    context: 1e9,
    summarise: async () => ({ text: '', cost: null }),
    async llm({ messages, model }) {
      const now = performance.now()
      if (asked > 0) taken.push(now - from)
      last = messages
      const call = { id: `c${asked}`, name: 'look_up', args: {} }
      const calls = ++asked > ROUNDS ? [] : [call]
      from = performance.now()
      return { text: 'Looking.', calls, cost: null, tokens: { in: 1, out: 1 }, model }
    },
  }
  const { id } = all.start({ app: 'bench', function: 'bench', origin: 'chat', what: 'Measuring' })
  const runner = { kind: 'builtin' as const, model: '@bench/model' }
  await turn(agent, { run: id, session: 'chat', text: 'Go on', state: {}, runner }, deps)
  store.close()
  const times = Array.from({ length: 30 }, () => {
    from = performance.now()
    JSON.stringify(last)
    return performance.now() - from
  })
  return { round: median(taken), json: median(times) }
}

function fill(chat: ReturnType<typeof record>, turns: number, folded: boolean) {
  const add: typeof chat.add = (entry) => chat.add({ ...entry, chat: 'chat' })
  let through = ''
  chat.sessions.entries.batch(() => {
    for (let exchange = 1; exchange <= turns; exchange++) {
      add({ kind: 'user', chat: 'chat', exchange, text: 'question '.repeat(20) })
      for (let n = 0; n < CALLS; n++) {
        const call = { id: `${exchange}-${n}`, name: 'look_up', args: { page: n } }
        add({ kind: 'assistant', chat: 'chat', exchange, text: 'Looking.' })
        add({ kind: 'call', chat: 'chat', exchange, call })
        add({ kind: 'result', chat: 'chat', exchange, call, result: 'found '.repeat(50) })
      }
      const { id } = add({ kind: 'assistant', chat: 'chat', exchange, text: 'answer '.repeat(50) })
      if (exchange === turns - KEPT) through = id
    }
  })
  if (!folded) return
  const more = { turns: turns - KEPT, text: 'They asked and I looked it up.' }
  add({ kind: 'summary', chat: 'chat', exchange: turns, through, ...more })
}

function median(taken: number[]) {
  return taken.sort((a, b) => a - b)[taken.length >> 1] ?? Number.NaN
}

for (const folded of [true, false]) {
  await round(10, folded)
  const [short, long] = [await round(10, folded), await round(500, folded)]
  console.log(folded ? 'sent from its summary on' : 'sent whole')
  for (const [what, words] of [
    ['round', 'one round'],
    ['json', 'its JSON '],
  ] as const) {
    const ratio = (long[what] / short[what]).toFixed(1)
    console.log(
      `  ${words}  ${short[what].toFixed(2)} ms at 10 turns, ${long[what].toFixed(2)} ms at 500: ratio ${ratio}`,
    )
  }
}
