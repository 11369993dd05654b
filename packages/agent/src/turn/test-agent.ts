import type { TestContext } from 'node:test'
import { z } from 'zod'
import type { Caller, Card, Effect, FunctionDef } from '#packages/contracts'
import { events } from '#packages/events'
import { registry } from '#packages/functions'
import { runs } from '#packages/runs'
import { openStore } from '#packages/store'
import { defineAgent } from '../define.ts'
import { record } from '../record.ts'
import type {
  AgentDeps,
  ChatEntry,
  ModelReply,
  ModelRequest,
  NewAgent,
  TraceEvent,
  TurnInput,
} from '../types.ts'
import { turn } from './turn.ts'

/** What the model answers in a round: words, the calls it makes, or what happens instead. */
export type Said =
  string | Partial<ModelReply> | ((request: ModelRequest) => Promise<string | Partial<ModelReply>>)

export type Fields = Partial<TurnInput> & { deps?: Partial<AgentDeps> }

export const MODEL = { kind: 'builtin', model: '@box/tiny', name: 'Tiny' } as const

/** An agent on real sessions and runs, with a model that answers by script. */
export function testAgent(
  t: TestContext,
  more: Partial<NewAgent> = {},
  functions: FunctionDef[] = [],
) {
  const store = openStore({ memory: true })
  const bus = events()
  t.after(() => {
    bus.flush()
    store.close()
  })
  const all = runs(store, bus)
  const chat = record(store)
  const allFunctions = registry()
  allFunctions.add(...functions)
  const agent = defineAgent({
    name: 'tester',
    owner: 'test',
    role: 'agent',
    runners: ['builtin', 'helper'],
    session: 'test',
    directives: () => 'You test.',
    empty: {},
    allow: ['test.*'],
    writes: [],
    ...more,
  })

  const asked: ModelRequest[] = []
  const trace: TraceEvent[] = []
  const callers: Caller[] = []
  const start = () =>
    all.start({ app: 'test', function: 'test.turn', origin: 'chat', what: 'Testing' }).id
  const deps: AgentDeps = {
    record: chat,
    runs: all,
    registry: allFunctions,
    async dispatch(name, input, caller): Promise<Card> {
      callers.push(caller)
      return { state: 'done', summary: `${name} ${JSON.stringify(input)}`, made: [], run: 'r' }
    },
  }

  return {
    agent,
    chat,
    runs: all,
    asked,
    trace,
    callers,
    /** One turn of the session “a”, in a run of its own unless one is given. */
    async ask(text: string, says: Said[], { deps: others, ...fields }: Fields = {}) {
      const script = [...says]
      const llm: AgentDeps['llm'] = async (request) => {
        asked.push(request)
        const next = script.shift()
        if (next === undefined) throw new Error(`no answer for round ${asked.length}`)
        const line = typeof next === 'function' ? await next(request) : next
        const reply = typeof line === 'string' ? { text: line } : line
        return {
          text: '',
          calls: [],
          cost: null,
          tokens: { in: 1, out: 1 },
          model: MODEL.model,
          ...reply,
        }
      }
      const input = {
        run: fields.run ?? start(),
        session: 'a',
        text,
        state: {},
        runner: MODEL,
        trace: (event: TraceEvent) => trace.push(event),
        ...fields,
      }
      return turn(agent, input, { ...deps, llm, ...others })
    },
    start,
    /** Of the session “a”, each as its kind and what it says. */
    entries: (from = 0) => chat.of('a').slice(from).map(wordsOf),
  }
}

export function testFunction(name: string, effect: Effect[] = ['reads']): FunctionDef {
  return {
    name,
    app: 'test',
    tier: effect.includes('reads') ? 'read' : 'action',
    says: `Does ${name}`,
    effect,
    input: z.object({}),
    story: { doing: () => `Doing ${name}`, done: () => `Did ${name}` },
    run: async () => ({ summary: 'Done' }),
  }
}

export const callOf = (id: string, name: string, args: Record<string, unknown> = {}) => ({
  id,
  name,
  args,
})

function wordsOf(entry: ChatEntry): string {
  if (entry.kind === 'call') return `call ${entry.call.id}`
  if (entry.kind === 'result') return `result ${entry.call.id}: ${entry.result}`
  return `${entry.kind}: ${entry.text}`
}
