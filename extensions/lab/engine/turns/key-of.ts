import { sessionOf } from '../places/sessions.ts'

const PREFIX = sessionOf('')

/** The experiment’s id or the tab’s address that a session is the chat of; undefined for other apps’. */
export function keyOf(session: string): string | undefined {
  return session.startsWith(PREFIX) ? session.slice(PREFIX.length) : undefined
}
