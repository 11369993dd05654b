import { type ToolCall, textArg } from '#packages/agent'
import { isRecord } from '#packages/contracts'
import type { ExperimentState } from '../engine/types/turns.ts'

const TURN_STARTERS = ['lab.task', 'lab.make_experiment']

/** Why a call of the Lab’s agent isn’t run; undefined lets it run. */
export function guard(call: ToolCall, { experiment }: ExperimentState): string | undefined {
  // The function tools are shown as calls of `call`, too.
  if (call.name !== 'call') return undefined
  const name = textArg(call.args, 'name')
  if (TURN_STARTERS.includes(name)) {
    return `Not run: ${name} starts a turn; you are in one. Do the work here.`
  }
  if (name !== 'lab.remove_playground' || experiment === undefined) return undefined
  const { args } = call.args
  if (isRecord(args) && args.experiment === experiment) return undefined
  return `Not run: you close only this experiment’s own card (experiment: ${JSON.stringify(experiment)}); the person closes the others.`
}
