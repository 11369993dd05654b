import type { Card } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { CallingRun, ReadText, ReadTools, Source } from '../types.ts'

/** Reads one source into a title and a text; throws what the person is told when it can’t. */
export async function readSource(
  _tools: ReadTools,
  _source: Pick<Source, 'kind' | 'ref' | 'account'>,
  _run?: CallingRun,
): Promise<ReadText> {
  return notHereYet('readSource')
}

/** Calls a function as Spaces; a failed card is thrown. */
export async function call(
  _tools: Pick<ReadTools, 'dispatch'>,
  _name: string,
  _input: Record<string, unknown>,
  _run?: CallingRun,
): Promise<Card> {
  return notHereYet('call')
}
