import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession, SessionRead, SessionView, ThreadEntry } from '../types.ts'

export function sessionOut(_session: CodeSession, _entries?: readonly ThreadEntry[]): SessionView {
  return notHereYet('sessionOut')
}

export function sessionRead(_session: CodeSession, _after = 0): SessionRead {
  return notHereYet('sessionRead')
}

/** A past session of a helper, by its key "<helper>:<id>"; null when there is none. */
export async function outsideOut(_project: string, _key: string): Promise<SessionView | null> {
  return notHereYet('outsideOut')
}
