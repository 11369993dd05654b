import { notBuilt } from '../state/not-built.ts'
import type { DownloadRecord } from '../types/record.ts'
import type { DownloadRow } from '../types/view.ts'

/** A record as the window and cards show it, with its progress. */
export function shown(record: DownloadRecord): DownloadRow {
  return notBuilt('shown', record)
}
