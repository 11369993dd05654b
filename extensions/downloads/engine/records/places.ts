import { whenOf } from '#packages/contracts'
import { Ids } from '#packages/store'
import type { FollowRecord } from '../types/follow.ts'
import type { DownloadRecord } from '../types/record.ts'

/*
 * Where records lie in the Downloads folder, and their ids. The store reads the records as it opens,
 * so nothing here may reach the engine.
 */

/** The folder of the follows, each with a folder of its own. */
export const FOLLOWS = 'Follows'
export const FOLLOW_FILE = 'follow.json'

export function recordFile({ month, id }: Pick<DownloadRecord, 'month' | 'id'>): string {
  return `${month}/${id}.json`
}

/**
 * Whether a name without its ending is a record’s. No site’s file may have such a one: it would be read
 * as a record, with whatever files it names.
 */
export function isRecordName(name: string): boolean {
  return /^d-[0-9a-z]+$/i.test(name)
}

export function followFile({ name }: Pick<FollowRecord, 'name'>): string {
  return `${FOLLOWS}/${name}/${FOLLOW_FILE}`
}

/** The folders of a moment’s month: "2026/05". */
export function monthOf(time: number): string {
  return whenOf(time, { day: true }).slice(0, 7).replace('-', '/')
}

/** A new id: "d" for a download, "f" for a follow. */
export function recordId(kind: 'd' | 'f', now: number): string {
  const chance = Ids.chance().toString(36).slice(2, 6).padEnd(4, '0')
  return `${kind}-${now.toString(36)}${chance}`
}
