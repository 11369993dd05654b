import { fixed, input } from '#packages/media'
import { frameInfo } from '../reading/probe.ts'
import type { Segment } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'
import type { FrameFacts } from '../types/media.ts'

/** How ffmpeg cuts one part out of a video, exact to the frame. */
export interface RangeCut {
  /** The file, opened shortly before the part. */
  input: string[]
  /** Filters that leave its picture and its sound. */
  picture: string
  sound: string
  seconds: number
}

/**
 * A part has the frames shown from half a frame before its start to half a frame before its end: no
 * rounding of a time then takes one more or less. Its sound is exact.
 */
export async function rangeCuts(
  file: string,
  segments: Segment[],
  { signal }: MediaWork = {},
): Promise<RangeCut[]> {
  const facts = await frameInfo(file, { signal }).catch(() => undefined)
  signal?.throwIfAborted()
  return segments.map((segment) => cutOf(file, segment, facts))
}

function cutOf(
  file: string,
  { start, end }: Segment,
  { fps, duration }: FrameFacts = { fps: 30, frames: 0, duration: 0 },
): RangeCut {
  const halfFrame = 0.5 / fps
  // The sound may go on for longer than the picture. Then the last frame stays.
  const lastFrame = duration > 0 ? duration - 3 * halfFrame : start
  const from = Math.max(0, Math.min(start - halfFrame, lastFrame))
  const time = (seconds: number) => fixed(Math.max(0, seconds), 6)
  const seek = from > 0 ? ['-ss', time(from)] : []
  return {
    input: [...seek, '-to', fixed(end + 0.5, 3), ...input(file)],
    picture: `trim=end=${time(end - halfFrame - from)},setpts=PTS-STARTPTS`,
    sound: `atrim=start=${time(start - from)}:end=${time(end - from)},asetpts=PTS-STARTPTS`,
    seconds: end - start,
  }
}
