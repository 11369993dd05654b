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

/**
 * All that waits and matches, the newest first; a snooze may still lie ahead. Thousands are read at
 * each look at a list, so nothing here may need more than the indexes hold.
 */
export function waitingRows(where = '1=1', most = -1): WaitingRow[] {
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
