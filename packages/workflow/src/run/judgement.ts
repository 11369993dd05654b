import type { NodeOf } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { Asker, StepEnd } from './types.ts'

/** `items` is null but for a score of each item. */
export async function runJudgement(
  _node: NodeOf<'noul' | 'choice' | 'score'>,
  _state: unknown,
  _items: unknown,
  _ask: Asker,
): Promise<StepEnd> {
  return notHereYet('runJudgement')
}
