import { FOLLOWS } from '../records/places.ts'
import { downloads } from '../state/downloads.ts'
import type { FollowRecord } from '../types/follow.ts'

/*
 * What a follow doesn’t save again, a line for each entry. The downloader reads the file too, as its
 * “download archive”.
 */

/** Its key in the Downloads folder. */
export function archiveFile({ name }: Pick<FollowRecord, 'name'>): string {
  return `${FOLLOWS}/${name}/archive.txt`
}

/** Undefined when the file isn’t there; throws when it can’t be read. */
export function archived(follow: FollowRecord): Set<string> | undefined {
  const { files } = downloads()
  const file = archiveFile(follow)
  const text = files.readBytes(file)?.toString()
  if (text === undefined && files.exists(file)) throw new Error(`${file} can’t be read`)
  return text === undefined ? undefined : new Set(text.split('\n').filter(Boolean))
}

export function archive(follow: FollowRecord, entries: string[]) {
  const all = new Set([...(archived(follow) ?? []), ...entries])
  const text = [...all].map((key) => `${key}\n`).join('')
  downloads().files.writeBytes(archiveFile(follow), text)
}
