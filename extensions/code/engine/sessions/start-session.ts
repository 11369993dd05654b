import type { FunctionContext } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession, StartGiven } from '../types.ts'

/** Every refusal comes before anything is written. The session gets the run, caller and refs. */
export async function startSession(
  _given: StartGiven,
  _ctx: Pick<FunctionContext, 'run' | 'caller' | 'refs'>,
): Promise<CodeSession> {
  return notHereYet('startSession')
}
