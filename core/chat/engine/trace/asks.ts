import type { Ask } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { secondsIn } from './seconds.ts'
import type { ChatTraceEvent, LiveTurn } from './tracer.ts'

/**
 * Tells the questions that the work under a turn puts to the person, and their answers. Each is
 * told on the call that it most likely came from; one that no open call can have asked isn’t.
 */
export function traceAsks(
  e: Engine,
  live: ReadonlyMap<string, LiveTurn>,
  write: (turn: LiveTurn, ...events: ChatTraceEvent[]) => void,
) {
  /** Gives the turn and the call that the ask was told on, now or before. */
  function tell(ask: Ask) {
    if (!ask.run) return undefined
    const turn = e.runs.findUp(ask.run, (run) => live.get(run))
    if (!turn) return undefined
    const callId = turn.asks.get(ask.id)
    if (callId !== undefined) return { turn, id: callId }
    const id = openCall(turn, e.runs.get(ask.run)?.function)
    if (id === undefined) return undefined
    turn.asks.set(ask.id, id)
    write(turn, { at: secondsIn(turn, ask.at), kind: 'ask', id })
    return { turn, id }
  }

  e.onClose(
    e.events.subscribe(({ events }) => {
      if (live.size === 0) return
      for (const event of events) {
        const ask = event.kind === 'ask' ? e.asks.get(event.id) : undefined
        if (ask?.state === 'waiting') tell(ask)
      }
    }),
  )
  e.onClose(
    e.asks.onAnswer((ask) => {
      const call = tell(ask)
      if (!call) return
      const { turn, id } = call
      write(turn, { at: secondsIn(turn, e.store.now()), kind: 'answer', id })
    }),
  )
}

/** The latest call of the function that hasn’t come back, else the latest of any. */
function openCall({ events }: LiveTurn, fn: string | undefined): string | undefined {
  const open: Extract<ChatTraceEvent, { kind: 'call' }>[] = []
  for (const event of events) {
    if (event.kind === 'call') open.push(event)
    if (event.kind !== 'back') continue
    const back = open.findLastIndex(({ id }) => id === event.id)
    if (back >= 0) open.splice(back, 1)
  }
  return (open.findLast((call) => call.fn === fn) ?? open.at(-1))?.id
}
