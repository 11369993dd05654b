import { downloads } from '../state/downloads.ts'
import type { DownloadFilter } from '../types/calls.ts'
import type { DownloadRecord } from '../types/record.ts'

const MOST = 5000

/** What the list never has: subtitles alone, and what was taken off it. */
export const LISTED = "kind <> 'subtitles' and removed is not 'true'"

/** Those downloading or saved unless a state is asked for, the newest first, 5,000 at most. */
export function rowsOf(filter: DownloadFilter = {}): DownloadRecord[] {
  const { state, kind, site, removed } = filter
  const states = state ? [state === 'saved' ? 'done' : state] : ['downloading', 'done']
  const where = [
    `state in (${states.map(() => '?').join(', ')})`,
    removed ? "kind <> 'subtitles'" : LISTED,
    ...(kind ? ['kind = ?'] : []),
    ...(site ? ['site = ?'] : []),
  ]
  const values = [...states, ...(kind ? [kind] : []), ...(site ? [site] : [])]
  return downloads().rows.find(where.join(' and '), values, 'at desc', MOST)
}
