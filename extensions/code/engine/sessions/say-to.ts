import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession, TurnGiven } from '../types.ts'

/** Words for an active session: they answer the ask that waits, or reach the helper. */
export async function sayTo(
  _session: CodeSession,
  _text: string,
  _turn: TurnGiven = {},
): Promise<void> {
  return notHereYet('sayTo')
}
