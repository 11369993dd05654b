import type { KeptPicture } from '../pictures/as-jpeg.ts'
import { notBuilt } from '../state/not-built.ts'
import type { DownloadRecord } from '../types/record.ts'

/** Makes a record’s picture beside its file; the path, or nothing. Never rejects. */
export async function keepFor(
  record: DownloadRecord,
  site?: Promise<KeptPicture | undefined>,
  seconds?: number,
): Promise<string | undefined> {
  return notBuilt('keepFor', record, site, seconds)
}

/** The path of a saved record’s picture, made when it is first asked for. */
export async function pictureFile(id: string): Promise<string | undefined> {
  return notBuilt('pictureFile', id)
}

/** Whether the picture of a saved record is worth asking for: its kind has one, and none failed. */
export function hasPicture(record: DownloadRecord): boolean {
  return notBuilt('hasPicture', record)
}

/** Has pictures tried again that couldn’t be made. */
export function forgetTried() {}
