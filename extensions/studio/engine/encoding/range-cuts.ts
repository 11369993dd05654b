import { fixed, input } from '#packages/media'
import { frameInfo } from '../reading/probe.ts'
import type { Segment } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'
import type { FrameFacts } from '../types/media.ts'

/** With fewer frames a second some stand for long, as in a recorded talk. */
const FEWEST_FRAMES = 20
const USUAL_RATE = 30

/** How ffmpeg cuts one part out of a video, exact to the frame. */
export interface RangeCut {
  /** The file, opened shortly before the part. */
  input: string[]
  /** Filters that leave its picture and its sound. */
  picture: string
  sound: string
  seconds: number
}

export async function rangeCuts(
  file: string,
  segments: Segment[],
  { signal }: MediaWork = {},
): Promise<RangeCut[]> {
  const unknown: FrameFacts = { fps: USUAL_RATE, frames: 0, duration: 0 }
  const { fps, duration } = await frameInfo(file, { signal }).catch(() => unknown)
  signal?.throwIfAborted()
  return segments.map((segment) => {
    if (fps < FEWEST_FRAMES) return standingCut(file, segment, USUAL_RATE)
    // The sound may go on for longer than the picture.
    const isPastPicture = duration > 0 && segment.start > duration - 0.5 / fps
    return isPastPicture ? standingCut(file, segment, fps) : frameCut(file, segment, fps)
  })
}

/**
 * The frames shown from half a frame before the start to half a frame before the end: no rounding of a
 * time then takes one more or less. The sound is exact.
 */
function frameCut(file: string, { start, end }: Segment, fps: number): RangeCut {
  const halfFrame = 0.5 / fps
  const from = Math.max(0, start - halfFrame)
  const seek = from > 0 ? ['-ss', timeText(from)] : []
  return {
    input: [...seek, '-to', fixed(end + 0.5, 3), ...input(file)],
    picture: `trim=end=${timeText(end - halfFrame - from)},setpts=PTS-STARTPTS`,
    sound: `atrim=start=${timeText(start - from)}:end=${timeText(end - from)},asetpts=PTS-STARTPTS`,
    seconds: end - start,
  }
}

/** What stood on the screen from the start on, though its frame came long before. */
function standingCut(file: string, { start, end }: Segment, rate: number): RangeCut {
  const seek = start > 0 ? ['-ss', timeText(start)] : []
  const length = timeText(end - start)
  const standing = `tpad=stop=-1:stop_mode=clone,fps=${fixed(rate, 3)}:start_time=0`
  return {
    input: ['-noaccurate_seek', ...seek, ...input(file)],
    picture: `${standing},trim=end=${length},setpts=PTS-STARTPTS`,
    sound: `atrim=start=0:end=${length},asetpts=PTS-STARTPTS`,
    seconds: end - start,
  }
}

function timeText(seconds: number): string {
  return fixed(Math.max(0, seconds), 6)
}
