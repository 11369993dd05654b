import { code } from '../../bound.ts'
import type { CodeSession } from '../../types.ts'
import { type LiveTurn, READ } from '../live.ts'
import { putSoon } from '../rows.ts'
import { entriesOf } from '../thread.ts'

/** Marks the person’s words that the helper has read at the step it is on. */
export function heardWords(session: CodeSession, turn: LiveTurn, heard: string): void {
  const { opening } = turn
  if (opening?.told) {
    // Codex’s driver tells it as its program starts, which may still fail before it reads them.
    turn.opening = turn.mod.ID === 'codex' ? { ...opening, told: false } : READ
    return
  }
  turn.opening = READ

  const unread = new Set(session.unread)
  if (unread.size === 0) return
  const entries = entriesOf(session.id)
  const waiting = entries.filter((entry) => entry.kind === 'user' && unread.has(entry.id))
  const found = waiting.filter(({ text }) => text?.trim() && heard.includes(text.trim()))
  const read = new Set((found.length > 0 ? found : waiting).map(({ id }) => id))

  const step = entries.filter(({ kind, exchange }) => kind === 'call' && exchange === turn.n).length
  const last = entries.findLast(({ id }) => !read.has(id))?.id
  for (const id of read) code().e.sessions.markSteer(id, { step, after: last ?? id })
  putSoon({ ...session, unread: session.unread?.filter((id) => !read.has(id)) })
}
