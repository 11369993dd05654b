import { present } from '#packages/contracts'
import { givenWords } from '#packages/engine'
import type { ResultEntry } from '#packages/sessions'
import type {
  HandedHelper,
  HandedHelperStep,
  TraceHead,
  TraceLine,
  TraceLineOf,
  TurnEvent,
} from '../../types/trace.ts'
import { tenths, wholeSeconds } from './seconds.ts'

interface Reading {
  head?: TraceHead
  /** The turn’s start, in milliseconds. */
  started: number
  isLive: boolean
  whole: boolean
  /** The turn’s, by their call. */
  results: ReadonlyMap<string, ResultEntry>
}

type AgentLine = TraceLineOf<'agent'>

const ENDED = new Set(['done', 'failed', 'stopped'])

/** The steps that a coding helper’s own helpers made, each with its helper’s id. */
export function handedSteps(trace: readonly TraceLine[]): Map<string, string> {
  return new Map(
    trace.flatMap((line) => (line.kind === 'agent' && line.step ? [[line.step, line.id]] : [])),
  )
}

/** The helpers that a coding helper started in its turn, with their events. */
export function handedHelpers(trace: readonly TraceLine[], reading: Reading) {
  const owners = handedSteps(trace)
  const calls = trace.filter((line) => line.kind === 'call')
  const backs = new Map(
    trace.flatMap((line) => (line.kind === 'back' ? [[line.id, line] as const] : [])),
  )
  const helpers = Map.groupBy(
    trace.filter((line) => line.kind === 'agent'),
    ({ id }) => id,
  )
  return [...helpers].flatMap(([id, lines]) => {
    const start = lines.find(({ state }) => state === 'started') ?? lines[0]
    if (!start) return []
    const steps = calls
      .filter((call) => owners.get(call.id) === id)
      .map((call) => stepOf(call, { start, back: backs.get(call.id), reading }))
      .sort((one, other) => one.at - other.at)
    const end = lines.find(({ state }) => ENDED.has(state))
    const starter = calls.find((call) => call.id === id)
    const events: TurnEvent[] = [
      { at: start.t, kind: 'hand', id, run: id, app: 'lab' },
      ...steps.map(({ at }, i): TurnEvent => ({ at, kind: 'branch', i })),
      ...(end ? [{ at: end.t, kind: 'joined' } as const] : []),
    ]
    const shownSteps = steps.map((step) => ({ ...step, at: tenths(step.at - reading.started) }))
    const helper = helperOf(start, { end, fn: starter?.tool, steps: shownSteps, reading })
    return { helper, events }
  })
}

function helperOf(
  start: AgentLine,
  {
    end,
    fn = 'Agent',
    steps,
    reading,
  }: {
    end: AgentLine | undefined
    fn: string | undefined
    steps: HandedHelperStep[]
    reading: Reading
  },
): HandedHelper {
  const { id, role, name, asked, model } = start
  const { head, isLive, whole, results } = reading
  const { provider } = head?.model ?? {}
  const state = handedState(end, isLive)
  return present({
    id,
    run: id,
    app: 'lab',
    to: role ? `a helper of its own (${role})` : 'a helper of its own',
    title: name || 'A helper of its own',
    brief: asked ?? '',
    fn,
    by: head && present({ name: thinkerOf(head, model), logo: head.model.logo }),
    state,
    steps,
    result: end?.result?.trim().split('\n').at(-1) || undefined,
    answer: (whole && state !== 'working' && results.get(id)?.result?.trim()) || undefined,
    secs: end && wholeSeconds(end.ms ?? end.t - start.t),
    plan: true,
    merge: `Back to ${provider || 'the helper'}`,
  })
}

function thinkerOf({ model }: TraceHead, ownModel: string | undefined): string {
  if (!model.provider) return model.name
  return ownModel ? `${model.provider} · ${ownModel}` : model.provider
}

function handedState(end: AgentLine | undefined, isLive: boolean): HandedHelper['state'] {
  if (!end) return isLive ? 'working' : 'stopped'
  return end.state === 'failed' || end.state === 'stopped' ? end.state : 'done'
}

/** Its time stays in milliseconds until the steps are in order. */
function stepOf(
  { id, t, tool, args, text }: TraceLineOf<'call'>,
  { start, back, reading }: { start: AgentLine; back?: TraceLineOf<'back'>; reading: Reading },
): HandedHelperStep {
  const { head, whole, results } = reading
  const step = {
    id,
    text: text || `${tool} ${givenWords(args)}`.trim(),
    logo: head?.model.logo,
    at: Math.max(start.t, back?.t ?? t),
    secs: back && wholeSeconds(back.t - t),
    failed: back?.failed,
  }
  if (!whole) return present(step)
  const isCommand = tool === 'Bash' && typeof args.command === 'string'
  return present({
    ...step,
    tool,
    given: isCommand ? String(args.command) : JSON.stringify(args, null, 2),
    back: results.get(id)?.result,
    exit: back?.exit,
  })
}
