import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession, TurnGiven } from '../types.ts'

/** A new turn of an ended session; words for one that became active meanwhile reach that turn. */
export async function carryOn(
  _session: CodeSession,
  _text: string,
  _turn: TurnGiven = {},
): Promise<CodeSession> {
  return notHereYet('carryOn')
}

/** The next turn brings a cloud session here. */
export function pullHere(_session: CodeSession): void {
  notHereYet('pullHere')
}
