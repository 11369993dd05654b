import { present } from '#packages/contracts'
import { backWords, calledOf, givenWords, namesOf, placeOfCall } from '#packages/engine'
import type { AssistantEntry, SessionEntry } from '#packages/sessions'
import { lab } from '../../state/lab.ts'
import type { TraceLine, TraceLineOf, TurnEvent } from '../../types/trace.ts'
import { tenths } from './seconds.ts'

/** Times are milliseconds, those of the events too until the turn is put together. */
export interface TurnCall {
  id: string
  tool: string
  at: number
  back?: number
}

/** What the agent did, with its calls in the order in which it made them. */
export interface TurnWork {
  events: TurnEvent[]
  calls: TurnCall[]
}

type Call = Pick<TraceLineOf<'call'>, 'id' | 'tool' | 'args' | 'own'>

/** `handed` are the steps of a coding helper’s own helpers, `logo` is the coding helper’s. */
export function workInTrace(
  trace: readonly TraceLine[],
  { handed, logo, isReplied }: { handed: ReadonlySet<string>; logo?: string; isReplied: boolean },
): TurnWork {
  const events: TurnEvent[] = []
  const calls: TurnCall[] = []
  // A model may use the same id again.
  const latest = new Map<string, TurnCall>()
  const lastCall = trace.findLastIndex(({ kind }) => kind === 'call')

  for (const [place, line] of trace.entries()) {
    const { t: at } = line
    if (line.kind === 'round') {
      const { text: _, calls: __, t: ___, ms, ...round } = line
      events.push({ at, ...round, secs: tenths(ms) })
    } else if (line.kind === 'said') {
      // A helper’s last words are the reply.
      if (!isReplied || place < lastCall) events.push({ at, kind: 'said', text: line.text })
    } else if (line.kind === 'steer') {
      events.push({ at, kind: 'steer', text: line.text, step: line.step })
    } else if (line.kind === 'call' && !handed.has(line.id)) {
      const call = { id: line.id, tool: line.tool, at }
      calls.push(call)
      latest.set(line.id, call)
      events.push(callEvent(at, line, logo))
    } else if (line.kind === 'back') {
      const call = latest.get(line.id)
      if (!call) continue
      call.back = at
      const { id, failed } = line
      const back = line.back || (failed ? 'Failed' : 'Done')
      events.push(present({ at, kind: 'back', id, back, failed }))
    }
  }
  return { events, calls }
}

/** The same from the session, for a turn whose trace can’t be read. */
export function workInEntries(entries: readonly SessionEntry[]): TurnWork {
  const events: TurnEvent[] = []
  const calls: TurnCall[] = []
  const lastCall = entries.findLastIndex(({ kind }) => kind === 'call')

  for (const [place, entry] of entries.entries()) {
    const { at } = entry
    if (entry.kind === 'assistant') {
      if (entry.tokens) events.push(roundEvent(entry, entry.tokens))
      const text = entry.text?.trim()
      if (text && place < lastCall) events.push({ at, kind: 'said', text })
    }
    if (entry.kind !== 'call') continue
    const { id, name: tool, args } = entry.call
    const call: TurnCall = { id, tool, at }
    calls.push(call)
    events.push(callEvent(at, { id, tool, args }))
    const answer = entries.find(
      (other, later) => later > place && other.kind === 'result' && other.call.id === id,
    )
    if (answer?.kind !== 'result') continue
    const { result = '', card } = answer
    const failed = result.startsWith('error:') || card?.state === 'failed' || undefined
    const back = backWords(result, card) || 'Done'
    call.back = answer.at
    events.push(present({ at: answer.at, kind: 'back', id, back, failed }))
  }
  return { events, calls }
}

function roundEvent(
  { at, model = '', cost = 0 }: AssistantEntry,
  tokens: NonNullable<AssistantEntry['tokens']>,
): TurnEvent {
  const { in: read, out, cached } = tokens
  return present({
    at,
    kind: 'round',
    model,
    in: read,
    out,
    cached: cached || undefined,
    cost,
    secs: 0,
  })
}

function callEvent(at: number, { id, tool, args, own }: Call, logo = 'lab'): TurnEvent {
  if (own) return { at, kind: 'call', id, place: logo, fn: tool, given: givenWords(args) }
  const { e } = lab()
  const called = calledOf(e.registry, tool, args)
  const { place, app } = placeOfCall(called, namesOf(e), 'lab')
  const input = secretWords(tool, args) ?? called.input
  return present({
    at,
    kind: 'call',
    id,
    place,
    app,
    fn: called.fn,
    given: givenWords(input),
  })
}

/** A trace has a function’s own words where that one keeps its input secret. */
function secretWords(tool: string, args: Record<string, unknown>): string | undefined {
  const isAlone = tool === 'call' || Object.keys(args).length === 1
  return isAlone && typeof args.args === 'string' ? args.args : undefined
}
