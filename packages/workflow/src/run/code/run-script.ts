import { notHereYet } from '../../not-here-yet.ts'
import type { ScriptAsk, ScriptResult, ScriptWhere } from '../types.ts'

/** Runs a script of a program behind a wall; throws with the words that fail its step. */
export async function runScript(_ask: ScriptAsk, _where: ScriptWhere): Promise<ScriptResult> {
  return notHereYet('runScript')
}
