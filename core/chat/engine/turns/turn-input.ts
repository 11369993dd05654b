import type { AgentDeps, Judge, TurnInput } from '#packages/agent'
import type { AppLine, ChatAgentState } from '../../agent/state.ts'
import { chatState, nowLine } from '../../agent/state.ts'
import type { ChatRecord } from '../chats/rows.ts'
import type { LiveTurn } from '../trace/tracer.ts'
import { serviceName } from '../words/service-name.ts'
import type { LoopParts } from './exchange.ts'
import type { Going } from './going.ts'

/** What starts a turn: the person’s words, or the end of a background job. */
export interface TurnWords {
  text: string
  /** The words to show, where they differ. */
  shown?: string
  job?: string
  files?: string[]
  /** Pictures that the work handed back. */
  images?: string[]
  /** The entry that shows the words until their turn starts. */
  entry?: string
}

/** The tokens of the model’s window that are kept free for the answer. */
const ANSWER_MOST = 4000

export function inputOf(
  { e, chats, providers, turns, isClosed }: LoopParts,
  { id, model, effort }: ChatRecord,
  { text, shown, job, files, images }: TurnWords,
  { going, live, apps }: { going: Going; live: LiveTurn; apps: AppLine[] },
): TurnInput<ChatAgentState> {
  const name = providers.modelOf(model)?.name
  return {
    session: id,
    run: live.run,
    text,
    origin: job ? 'wake' : 'person',
    ...(shown === undefined ? {} : { shown }),
    ...(files?.length ? { files } : {}),
    ...(images?.length ? { images } : {}),
    state: chatState(e, {
      apps,
      connected: providers.connected(),
      nameOf: (service) => serviceName(e, service),
      model: name,
      flow: e.flow !== undefined,
    }),
    told: nowLine(e.store.now()),
    runner: {
      kind: 'builtin',
      model,
      ...(effort ? { effort } : {}),
      ...(name ? { name } : {}),
    },
    caller: { chat: id },
    web: () => chats.get(id)?.web,
    signal: going.abort.signal,
    steering: going.steering,
    trace: turns.trace(live),
    onText(words) {
      if (!words || isClosed()) return
      turns.replying(live)
      chats.drafts.set(id, words)
      e.events.emit({ kind: 'app', app: 'chat', what: 'draft', id })
    },
  }
}

export function depsOf(
  parts: LoopParts,
  { model }: Pick<ChatRecord, 'model'>,
  live: LiveTurn,
): AgentDeps {
  const { e, record, providers } = parts
  return {
    registry: e.registry,
    dispatch: e.dispatch,
    runs: e.runs,
    record,
    llm: providers.chat,
    judge: judgeFor(parts, live),
    summarise: (system, text) => providers.summarise(system, text, live.run),
    context: providers.contextOf(model),
    answer: ANSWER_MOST,
    spaces: e.spaces,
  }
}

/** It charges each call to the turn’s run itself, so the turn is told of no cost. */
function judgeFor({ e, providers, turns }: LoopParts, live: LiveTurn): Judge | undefined {
  const { judge } = providers
  const off = judge?.off()
  if (off) {
    // Told here, since a search tries its words only in a turn that has no judge at all.
    turns.trace(live)({ kind: 'pick', whole: [], named: 0, ms: 0, cost: null, scores: [], off })
  }
  if (!judge || off) return undefined
  return {
    off: judge.off,
    async score(state, questions) {
      const { scores, cost } = await judge.score(state, questions)
      if (cost) {
        // Whoever answers the chat, the judge is paid through OpenRouter.
        e.runs.cost(live.run, cost, 'OpenRouter')
        live.judged += cost
      }
      return { scores, cost: null }
    },
  }
}
