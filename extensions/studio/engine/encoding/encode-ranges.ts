import { notBuilt } from '../state/not-built.ts'
import type { Segment } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'
import type { RangeOptions } from '../types/media.ts'

/** Writes parts of one video, joined, as an MP4. */
export async function encodeRanges(
  file: string,
  out: string,
  segments: Segment[],
  options: RangeOptions = {},
  work: MediaWork = {},
): Promise<void> {
  return notBuilt('encodeRanges', file, out, segments, options, work)
}
