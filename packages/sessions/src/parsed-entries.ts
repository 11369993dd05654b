import type { Table } from '#packages/store'
import type { SessionEntry } from './types.ts'

/** Of one session; the newest count. */
const MOST_ENTRIES = 100_000
const KEPT_SESSIONS = 32

interface Parsed {
  entries: SessionEntry[]
  /** Those that unlock or lock a space: few, and asked for at every round. */
  spaces: SessionEntry[]
  /** The rowid of the last one read. */
  last: number
}

/**
 * The entries of the sessions read last, parsed once. Every round of an agent reads its whole
 * session, but entries are only ever appended, so a reading parses just the new rows. Whoever
 * changes or deletes an entry says so here.
 *
 * What is read inside a transaction isn’t kept: it may still be undone.
 */
export function parsedEntries(table: Table<SessionEntry>, inTransaction: () => boolean) {
  const sessions = new Map<string, Parsed>()

  function keep(session: string, parsed: Parsed) {
    sessions.delete(session)
    sessions.set(session, parsed)
    const [oldest] = sessions.keys()
    if (sessions.size > KEPT_SESSIONS && oldest !== undefined) sessions.delete(oldest)
  }

  return {
    /** In the order written. The lists aren’t the caller’s: they grow. */
    of(session: string): Readonly<Pick<Parsed, 'entries' | 'spaces'>> {
      const parsed = sessions.get(session) ?? { entries: [], spaces: [], last: 0 }
      const rows = table
        .sql<{ place: number; json: string }>(
          `select rowid as place, json from @t where session = ? and rowid > ?
           order by rowid desc limit ?`,
          session,
          parsed.last,
          MOST_ENTRIES,
        )
        .reverse()
      const added = rows.map(({ json }) => JSON.parse(json) as SessionEntry)
      const spaces = added.filter(aboutSpace)
      if (inTransaction()) {
        return { entries: parsed.entries.concat(added), spaces: parsed.spaces.concat(spaces) }
      }
      for (const entry of added) parsed.entries.push(entry)
      parsed.spaces.push(...spaces)
      parsed.entries.splice(0, parsed.entries.length - MOST_ENTRIES)
      parsed.last = rows.at(-1)?.place ?? parsed.last
      keep(session, parsed)
      return parsed
    },
    changed(changed: SessionEntry) {
      const { id, session } = changed
      const entries = sessions.get(session)?.entries ?? []
      const at = entries.findLastIndex((entry) => entry.id === id)
      const anew = aboutSpace(changed) || inTransaction()
      const reread = at < 0 || anew ? null : table.get(id)
      if (reread) entries[at] = reread
      else if (at >= 0) sessions.delete(session)
    },
    forget(session?: string) {
      if (session === undefined) sessions.clear()
      else sessions.delete(session)
    },
  }
}

function aboutSpace({ kind }: SessionEntry) {
  return kind === 'unlock' || kind === 'lock'
}
