import type { NodeOf } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { ReadStep, StepEnd } from './types.ts'

/** The model that reads fields. */
export const EXTRACT_MODEL = '@openrouter/scaledown/extract'

export async function runExtract(
  _node: NodeOf<'extract'>,
  _state: unknown,
  _read: ReadStep,
): Promise<StepEnd> {
  return notHereYet('runExtract')
}
