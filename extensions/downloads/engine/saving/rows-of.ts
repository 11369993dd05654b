import { notBuilt } from '../state/not-built.ts'
import type { DownloadFilter } from '../types/calls.ts'
import type { DownloadRecord } from '../types/record.ts'

/** Those downloading or saved unless a state is asked for, the newest first, 5,000 at most. */
export function rowsOf(filter: DownloadFilter = {}): DownloadRecord[] {
  return notBuilt('rowsOf', filter)
}
