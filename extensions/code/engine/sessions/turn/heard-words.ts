import { code } from '../../bound.ts'
import type { CodeSession } from '../../types.ts'
import { type LiveTurn, READ } from '../live.ts'
import { putSoon } from '../rows.ts'
import { entriesOf } from '../thread.ts'

/** Marks the person’s words that the helper has read at the step it is on. */
export function heardWords(session: CodeSession, turn: LiveTurn, heard: string): void {
  const isOpening = turn.opening?.told === true
  const read = isOpening ? new Set<string>() : readAmong(session, heard)
  turn.opening = READ
  if (read.size === 0) return

  const entries = entriesOf(session.id)
  const step = entries.filter(({ kind, exchange }) => kind === 'call' && exchange === turn.n).length
  const last = entries.findLast(({ id }) => !read.has(id))?.id
  for (const id of read) code().e.sessions.markSteer(id, { step, after: last ?? id })
  putSoon({ ...session, unread: session.unread?.filter((id) => !read.has(id)) })
}

/** The ids of the unread entries whose words were heard; of all when none is found in them. */
function readAmong({ id, unread = [] }: CodeSession, heard: string): Set<string> {
  if (unread.length === 0) return new Set()
  const waiting = entriesOf(id).filter(
    (entry) => entry.kind === 'user' && unread.includes(entry.id),
  )
  const matching = waiting.filter(({ text }) => text?.trim() && heard.includes(text.trim()))
  return new Set((matching.length > 0 ? matching : waiting).map(({ id }) => id))
}
