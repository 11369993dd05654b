import type { NodeOf } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { ChatStep, StepEnd } from './types.ts'

/** The model that summarizes. */
export const SUMMARIZE_MODEL = '@openrouter/scaledown/summarize'

export async function runSummarize(
  _node: NodeOf<'summarize'>,
  _state: unknown,
  _chat: ChatStep,
): Promise<StepEnd> {
  return notHereYet('runSummarize')
}
