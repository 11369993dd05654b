import type { RunStep } from '#packages/contracts'
import type { SessionEntry } from '#packages/sessions'
import { stepMarks } from '../view/step-marks.ts'
import type { HandedStep } from './handed-steps.ts'

/** The longest text of a step that is made of a call’s name and words. */
const STEP_TEXT = 200

type StepCall = Required<Pick<HandedStep, 'tool' | 'given'>> &
  Pick<HandedStep, 'back' | 'exit' | 'failed'>

/**
 * The call of a coding session that each step of its run shows, by the step’s id. Steps that name
 * no call are matched by their text, in order, since the same text may come again.
 */
export function stepCalls(
  steps: readonly RunStep[],
  entries: readonly SessionEntry[],
): Map<string, StepCall> {
  const calls = entries.filter((entry) => entry.kind === 'call')
  const results = new Map(
    entries.flatMap((entry) => (entry.kind === 'result' ? [[entry.call.id, entry]] : [])),
  )
  const byStep = new Map<string, StepCall>()
  let next = 0
  for (const step of steps) {
    const markedAt = calls.findIndex(({ call }) => call.id === stepMarks(step).call)
    const at =
      markedAt >= 0
        ? markedAt
        : calls.findIndex(
            ({ call, text }, place) => place >= next && stepText(call.name, text) === step.text,
          )
    const entry = calls[at]
    if (!entry) continue
    next = at + 1
    const { call, text } = entry
    const result = results.get(call.id)
    const exit = result?.call.args?.exit
    byStep.set(step.id, {
      tool: call.name,
      given: text || call.name,
      back: result && (result.result ?? ''),
      exit: typeof exit === 'number' ? exit : undefined,
      failed: result?.text === 'failed' || undefined,
    })
  }
  return byStep
}

function stepText(name: string, words = '') {
  return [name, words].filter(Boolean).join(' ').slice(0, STEP_TEXT)
}
