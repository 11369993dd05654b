import { perEngine } from '#packages/engine'
import { inbox } from '../bound.ts'
import { ACCOUNT, LISTED, NEWEST_FIRST, NOT_MINE, WAITS } from '../items/order.ts'
import type { ItemState } from '../types.ts'

/** What lists are counted and sorted by: a waiting message without its words. */
export interface WaitingRow {
  id: string
  at: number
  service: string
  state: ItemState
  until: number | null
  opened: number | null
  label: string | null
  section: string | null
  /** The newest message of its story, whether that waits or not; its own id where it has no story. */
  newest: string
}

const COLUMNS = Object.entries(LISTED).map(([name, sql]) => `${sql} as ${name}`)

/** By what they were asked for, the rows of the store as it was after so many changes. */
const lastRead = perEngine(() => ({ changes: -1, rows: new Map<string, readonly WaitingRow[]>() }))

/**
 * All that waits and matches, the newest first; a snooze may still lie ahead. A window that opens
 * asks for several lists at once, so they share what was read until the store changes.
 */
export function waitingRows(where = '1=1', most = -1): readonly WaitingRow[] {
  const last = lastRead()
  const [{ changes = 0 } = {}] = inbox().items.sql<{ changes: number }>(
    'select total_changes() as changes',
  )
  if (changes !== last.changes) last.rows.clear()
  last.changes = changes
  const key = `${most} ${where}`
  const rows = last.rows.get(key) ?? readWaiting(where, most)
  last.rows.set(key, rows)
  return rows
}

/** There may be thousands, so nothing here may need more than the indexes hold. */
function readWaiting(where: string, most: number): WaitingRow[] {
  // Times are read as fractions: a whole number that is no time, but far too large, would throw.
  return inbox().items.sql<WaitingRow>(
    `select id, service, state, label, section, at * 1.0 as at, until * 1.0 as until, opened,
       coalesce(case when thread != '' then (
         select id from @t
         where service = listed.service and thread = listed.thread and ${ACCOUNT} = listed.account
         order by ${NEWEST_FIRST} limit 1
       ) end, id) as newest
     from (
       select ${COLUMNS.join(', ')} from @t
       where ${WAITS} and ${NOT_MINE} and ${where} order by ${NEWEST_FIRST} limit ?
     ) as listed
     order by listed.at desc, listed.id desc`,
    most,
  )
}
