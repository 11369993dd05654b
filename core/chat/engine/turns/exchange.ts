import { present, type Run } from '#packages/contracts'
import { type Engine, type LateWrites, namesOf } from '#packages/engine'
import { handOn } from '#packages/functions'
import type { ChatEntries, Chats } from '../chats/chats.ts'
import type { ChatDevice } from '../chats/devices.ts'
import type { ChatTraceEvent, Tracer } from '../trace/tracer.ts'
import { plainOf } from '../words/plain-words.ts'
import type { GoingChats } from './going.ts'

/** One turn of a chat, a press among them. */
export interface ChatExchange {
  /** "<chat>:<n>" */
  id: string
  chat: string
  /** From 1; its session entries carry it as `exchange`. */
  n: number
  run: string
  started: number
  /** The background job whose end started it. */
  woke?: string
  /** The device that it started on; written once. */
  ran?: ChatDevice
  /** The tasks that it handed work to. */
  tasks?: string[]
  ended?: number
  trace?: ChatTraceEvent[]
}

/** What everything that runs in a chat works with. */
export interface LoopParts {
  e: Engine
  chats: Chats
  record: ChatEntries
  turns: Tracer
  going: GoingChats
  late: LateWrites
  /** The engine has closed: nothing can be written any more. */
  isClosed(): boolean
}

export type Exchange = ReturnType<typeof exchangeOf>

/** One turn or press of a chat, as its row, its run and its trace hold it. */
export function exchangeOf(
  { e, chats, record, turns }: LoopParts,
  {
    chat,
    n,
    run,
    woke,
    pressed,
  }: Pick<ChatExchange, 'chat' | 'n' | 'woke'> & { run: Run; pressed?: true },
) {
  const id = `${chat}:${n}`
  const { started } = run
  chats.exchanges.put(present({ id, chat, n, run: run.id, started, woke }))
  chats.ranHere(id)
  const live = turns.begin(present({ chat, n, run: run.id, started, pressed }))

  function keep(fields: Partial<ChatExchange>) {
    const row = chats.exchanges.get(id)
    if (row) chats.exchanges.put({ ...row, ...fields })
  }

  return {
    live,

    /** Its open work goes on without it, and wakes the chat at its end. */
    handOn() {
      const calls = record
        .of(chat)
        .filter((entry) => entry.kind === 'result')
        .filter(({ exchange }) => exchange === n)
      handOn(e, { agent: 'chat', session: chat, chat, run: run.id }, calls)
      const ids = new Set(calls.flatMap(({ card }) => card?.task ?? []))
      const tasks = [...ids].flatMap((task) => e.tasks.get(task) ?? [])
      chats.touch(
        chat,
        [...e.runs.children(run.id), ...tasks].map(({ app }) => app),
      )
      if (tasks.length > 0) keep({ tasks: tasks.map((task) => task.id) })
    },

    end() {
      foldRun(e, run.id)
      keep({ ended: e.store.now() })
      turns.end(live)
    },
  }
}

/** Its steps in plain words. A failure that an ended run went round isn’t one to look at. */
function foldRun(e: Engine, id: string) {
  const { runs } = e
  const plain = plainWords(e)
  for (const step of runs.stepsOf(id)) {
    const text = plain(step.text)
    if (text !== step.text) runs.updateStep(step.id, { text, detail: step.detail ?? step.text })
  }
  const run = runs.get(id)
  if (!run || !runs.isEnded(run)) return
  for (const { id, state, seen } of runs.under(run.id)) {
    if (state === 'failed' && !seen) runs.update(id, { seen: true })
  }
}

export function plainWords(e: Pick<Engine, 'registry' | 'known'>): (text: string) => string {
  const names = namesOf(e)
  return (text) => plainOf(text, (name) => e.registry.get(name) !== undefined, names)
}
