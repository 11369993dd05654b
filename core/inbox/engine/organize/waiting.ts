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

export const LISTED_COLUMNS = Object.entries(LISTED)
  .map(([name, sql]) => `${sql} as ${name}`)
  .join(', ')

/** Of a row of these columns, which are called `listed`. */
export const NEWEST_OF_STORY = `coalesce(case when thread != '' then (
  select id from @t
  where service = listed.service and thread = listed.thread and ${ACCOUNT} = listed.account
  order by ${NEWEST_FIRST} limit 1
) end, id)`

/**
 * All that waits and matches, the newest first; a snooze may still lie ahead. Nothing here may need
 * more than the indexes hold.
 */
export function waitingRows(where: string): WaitingRow[] {
  // Times are read as fractions: a whole number that is no time, but far too large, would throw.
  return inbox().items.sql<WaitingRow>(
    `select id, service, state, label, section, at * 1.0 as at, until * 1.0 as until, opened,
       ${NEWEST_OF_STORY} as newest
     from (
       select ${LISTED_COLUMNS} from @t
       where ${WAITS} and ${NOT_MINE} and ${where} order by ${NEWEST_FIRST}
     ) as listed
     order by listed.at desc, listed.id desc`,
  )
}
