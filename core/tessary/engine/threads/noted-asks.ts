import type { Ask } from '#packages/contracts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'

interface Noted {
  thread?: string
  /** Entries before this time were looked through. */
  through: number
}

/** By the ask’s id. */
const lastNotes = perState(() => new Map<string, Noted>())

/**
 * The thread with a note about an ask that belongs to no run of one. What was found is remembered,
 * and later looks read only what was written since.
 */
export function threadNoting(n: FeatureState, { id, at }: Ask): string | undefined {
  const before = lastNotes(n).get(id)
  if (before?.thread) return before.thread
  const now = n.sw.now()
  const name = JSON.stringify(id)
  const [found] = n.e.sessions.entries.sql<{ session: string }>(
    `select session from @t where json_extract(json, '$.at') >= ?
       and (+kind = 'note' and instr(json, ?) > 0 or +kind = 'system' and instr(json, ?) > 0)
     order by kind, rowid desc limit 1`,
    before?.through ?? at,
    `"id":${name}`,
    `"ask":${name}`,
  )
  lastNotes(n).set(id, { thread: found?.session, through: now })
  return found?.session
}
