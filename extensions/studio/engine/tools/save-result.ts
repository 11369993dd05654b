import { present } from '#packages/contracts'
import { replaceOriginal, saveAsNew } from '../encoding/save.ts'
import { onStash } from '../library/on-stash.ts'
import type { LibraryItem, Segment } from '../types/item.ts'
import type { JobContext } from '../types/job.ts'
import type { SaveMode } from '../types/tool.ts'

export interface Result {
  kind: 'image' | 'video'
  /** With its dot. */
  ending: string
  /** Ends a new item’s title: "speed2x". */
  suffix: string
  /** A video’s new length, when the work changes it. */
  seconds?: number
  /** Where in its video or GIF a new item comes from. */
  clip?: Segment
}

/** Endings that an item’s file keeps when a result takes its place. */
const KEEPS = {
  image: ['.jpg', '.jpeg'],
  video: ['.mp4', '.m4v', '.mov'],
}

/** Has a job’s result written, and saves it where the person wants it. */
export async function saveResult(
  item: LibraryItem,
  { mode, kind, ending, suffix, seconds, clip }: Result & { mode: SaveMode },
  produce: (out: string) => Promise<void>,
  job: JobContext,
): Promise<void> {
  if (mode === 'replace') {
    await replaceOriginal(item, { ending, keeps: KEEPS[kind], produce, seconds }, job)
    return
  }
  const fields = present({ clip, ...(mode === 'stash' && onStash(item.shelf)) })
  await saveAsNew(item, { ending, kind, suffix, produce, fields }, job)
}
