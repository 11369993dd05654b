import { join } from 'node:path'
import { nameOf } from '../library/name-of.ts'
import { notBuilt } from '../state/not-built.ts'
import { studio } from '../state/studio.ts'
import type { LibraryItem, Segment } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'
import type { ExportedClip } from '../types/media.ts'

/** Where an item’s clips, edits and tools write. Whoever makes the folder removes it. */
export function clipDirFor(item: LibraryItem): string {
  return join(studio().dirs.making, `${plainName(nameOf(item))}_${item.id}`)
}

/** Each run of anything but ASCII letters, digits, "_", "." and "-" as one "_". */
export function plainName(name: string): string {
  return name.replace(/[^\w.-]+/g, '_')
}

/** Writes each part of a video as an MP4 of its own. */
export async function exportClips(
  file: string,
  folder: string,
  segments: Segment[],
  work: MediaWork = {},
): Promise<ExportedClip[]> {
  return notBuilt('exportClips', file, folder, segments, work)
}

/** Writes them as one; answers its path. */
export async function joinClips(
  file: string,
  folder: string,
  segments: Segment[],
  work: MediaWork = {},
): Promise<string> {
  return notBuilt('joinClips', file, folder, segments, work)
}
