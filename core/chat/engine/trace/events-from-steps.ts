import { present, type RunStep } from '#packages/contracts'
import { type Engine, short } from '#packages/engine'
import type { ChatExchange } from '../turns/exchange.ts'
import { stepMarks } from '../view/step-marks.ts'
import { endEvent } from './end-event.ts'
import { secondsIn } from './seconds.ts'
import type { ChatTraceEvent } from './tracer.ts'

/** What a turn’s run tells of it, for turns from before there were traces. */
export function eventsFromSteps(
  e: Pick<Engine, 'runs' | 'store'>,
  turn: ChatExchange,
): ChatTraceEvent[] {
  const run = e.runs.get(turn.run)
  const ended = run?.ended === undefined ? undefined : secondsIn(turn, run.ended)
  return [
    { at: 0, kind: 'start' },
    ...e.runs.stepsOf(turn.run).flatMap((step) => eventsOf(step, secondsIn(turn, step.at))),
    ...(run?.state === 'stopped' ? [{ at: ended ?? 0, kind: 'stop' } as const] : []),
    ...(ended === undefined ? [] : [endEvent(e, turn, ended)]),
  ]
}

function eventsOf(step: RunStep, at: number): ChatTraceEvent[] {
  const { id, text, state, detail = '' } = step
  const { app, logo, secs } = stepMarks(step)
  const call: ChatTraceEvent = present({
    at,
    kind: 'call',
    id,
    place: logo ?? app ?? 'chat',
    app: (app !== undefined && !logo) || undefined,
    fn: text,
    given: '',
  })
  if (state === 'doing' || state === 'waiting') return [call]
  const failed = state === 'failed' ? ({ failed: true } as const) : {}
  return [call, { at: at + (secs ?? 0), kind: 'back', id, back: short(detail), ...failed }]
}
