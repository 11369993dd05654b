import { missing } from '#packages/contracts'
import { downloads } from '../state/downloads.ts'
import type { FollowRecord } from '../types/follow.ts'

/** Throws 404 for an unknown follow. */
export function followAt(id: string): FollowRecord {
  const follow = downloads().follows.get(id)
  if (!follow) throw missing('You don’t follow that any more.')
  return follow
}

/** The follow of a page, by the address that is listed. */
export function followOf(source: string): FollowRecord | undefined {
  return downloads().follows.find('source = ?', [source], 'rowid', 1)[0]
}
