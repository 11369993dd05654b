import { notBuilt } from '../state/not-built.ts'
import type { DownloadRecord } from '../types/record.ts'

/** The downloader’s arguments of a download, without its link. `temp` takes the partial files. */
export function argsFor(record: DownloadRecord, temp: string): string[] {
  return notBuilt('argsFor', record, temp)
}
