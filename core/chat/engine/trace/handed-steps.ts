import { present, type RunStep } from '#packages/contracts'
import type { Work } from '#packages/parts/src/chat/items.ts'
import type { SessionEntry } from '#packages/sessions'
import type { ChatExchange } from '../turns/exchange.ts'
import { stepMarks } from '../view/step-marks.ts'
import { secondsIn } from './seconds.ts'
import { stepCalls } from './step-calls.ts'
import type { ChatTraceEvent } from './tracer.ts'

export interface HandedStep {
  id: string
  text: string
  at: number
  logo?: string
  app?: string
  secs?: number
  detail?: string
  failed?: true
  tool?: string
  given?: string
  back?: string
  exit?: number
}

interface Shown {
  turn: ChatExchange
  hand: ChatTraceEvent
  /** Shows the same steps, in plain words. */
  work?: Work
  /** Those of the coding session that did the work. */
  entries: SessionEntry[]
}

/** The steps of work handed on, but for those under way. */
export function handedSteps(
  steps: readonly RunStep[],
  { turn, hand, work, entries }: Shown,
): HandedStep[] {
  const calls = stepCalls(steps, entries)
  return steps.flatMap((step, place) => {
    if (step.state === 'doing') return []
    const own = stepMarks(step)
    const {
      text = step.text,
      logo = own.logo,
      app = own.app,
      secs = own.secs,
      detail = step.detail,
    } = work?.steps[place] ?? {}
    return present({
      id: step.id,
      text,
      at: Math.max(hand.at, secondsIn(turn, step.at)),
      logo,
      app,
      secs,
      detail: detail || undefined,
      failed: step.state === 'failed' || undefined,
      ...calls.get(step.id),
    })
  })
}
