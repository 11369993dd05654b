import { fixed, input } from '#packages/media'
import { askFfprobe } from '../reading/ask-ffprobe.ts'
import { frameInfo } from '../reading/probe.ts'
import type { Segment } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'
import type { FrameFacts } from '../types/media.ts'

/** With fewer frames a second some stand for long, as in a recorded talk. */
const FEWEST_FRAMES = 20
const USUAL_RATE = 30
const HIGHEST_RATE = 60
/** Rates that differ by less are the same: a camera’s clock is never exact. */
const SAME_RATE = 1.05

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
  const facts = await frameInfo(file, { signal }).catch(() => unknown)
  const uneven = await unevenRate(file, facts, { signal }).catch(() => undefined)
  signal?.throwIfAborted()
  const { fps, duration } = facts
  const standing = fps < FEWEST_FRAMES ? USUAL_RATE : uneven
  return segments.map((segment) => {
    if (standing) return standingCut(file, segment, standing)
    // The sound may go on for longer than the picture.
    const isPastPicture = duration > 0 && segment.start > duration - 0.5 / fps
    return isPastPicture ? standingCut(file, segment, fps) : frameCut(file, segment, fps)
  })
}

/**
 * The rate for a video whose frames come when something moves, as a phone or a browser records its
 * screen: none may come for seconds. Undefined for all others.
 */
export async function unevenRate(
  file: string,
  { fps, frames, duration }: FrameFacts,
  work: MediaWork,
): Promise<number | undefined> {
  const about = ['-select_streams', 'v:0', '-show_entries', 'stream=r_frame_rate:format=duration']
  const { streams: [stream] = [], format } = await askFfprobe(file, about, work)
  const [count = 0, seconds = 0] = (stream?.r_frame_rate ?? '').split('/').map(Number)
  // One at which every frame has its place.
  const rate = count / seconds || fps
  const isWrittenLive = !format?.duration
  const isEven = rate < fps * SAME_RATE && !(frames / duration < fps / SAME_RATE)
  return isEven && !isWrittenLive ? undefined : Math.min(HIGHEST_RATE, rate)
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
