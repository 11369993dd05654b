import { unevenRate } from '../../encoding/range-cuts.ts'
import { fileOf } from '../../library/file-of.ts'
import { frameInfo, hasAudio } from '../../reading/probe.ts'
import type { LibraryItem } from '../../types/item.ts'
import type { MediaWork } from '../../types/job.ts'

export interface VideoSource {
  /** Absolute. */
  file: string
  /** Of the picture: the sound may go on for longer. */
  seconds: number
  /** Frames a second. */
  fps: number
  sound: boolean
}

/** A video as its file is now, which its item may tell less exactly. */
export async function videoSource(item: LibraryItem, { signal }: MediaWork): Promise<VideoSource> {
  const file = fileOf(item)
  const [facts, sound] = await Promise.all([
    frameInfo(file, { signal }),
    hasAudio(file, { signal }),
  ])
  // A recorded screen has few frames a second, and many of them while something moves.
  const fps = (await unevenRate(file, facts, { signal })) ?? facts.fps
  return { file, seconds: facts.duration || (item.seconds ?? 0), fps, sound }
}
