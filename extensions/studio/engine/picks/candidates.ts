import { badInput } from '#packages/contracts'
import { ffmpeg, fixed, input, runBytes } from '#packages/media'
import { cutsOf } from '../reading/cuts-of.ts'
import { lightSource } from '../reading/light-source.ts'
import { inSlices } from '../state/in-slices.ts'
import type { LibraryItem } from '../types/item.ts'
import { STORYBOARD } from '../types/numbers.ts'
import { qualityOf } from './quality-of.ts'
import { signature } from './signature.ts'

/** A frame that a storyboard may show. */
export interface FrameCandidate {
  /** Seconds. */
  t: number
  /** How many hard cuts come before it. */
  shot: number
  /** From 0; higher for a better still. */
  quality: number
  sig: number[]
}

/** Frames a second, and how many at least. */
const RATE = 4
const FEWEST = 24

/** How many times a frame may be as high as it is wide, so that no odd shape fills the memory. */
const HIGHEST = 4

/** Looks at a whole video a few times a second. */
export async function candidates(
  video: LibraryItem,
): Promise<{ frames: FrameCandidate[]; shots: number }> {
  const { seconds = 0 } = video
  if (!(seconds > 0)) throw badInput('This video has no length yet.')
  const { width, mostLooked } = STORYBOARD
  const count = Math.min(mostLooked, Math.max(FEWEST, Math.round(RATE * seconds)))
  const height = heightOf(video)
  const scale = `scale=${width}:${height}:flags=area,format=rgb24`
  const filter = `fps=${fixed(count / seconds, 6)},${scale}`
  const raw = ['-an', '-vf', filter, '-f', 'rawvideo', 'pipe:1']
  const pixels = await runBytes(ffmpeg(...input(lightSource(video)), ...raw))

  const cuts = cutsOf(video) ?? []
  const size = width * height * 3
  const frames: FrameCandidate[] = []
  await inSlices(Array(Math.floor(pixels.length / size)).keys(), (at) => {
    const frame = pixels.subarray(at * size, (at + 1) * size)
    const t = Math.min((at * seconds) / count, Math.max(0, seconds - 0.05))
    frames.push({
      t,
      shot: cuts.filter((cut) => cut <= t).length,
      quality: qualityOf(frame, width, t, cuts),
      sig: signature(frame, width, height),
    })
  })
  return { frames, shots: cuts.length + 1 }
}

/** Even, and of the video’s shape. */
function heightOf(video: LibraryItem): number {
  const [width, height] = video.width && video.height ? [video.width, video.height] : [16, 9]
  const half = Math.round(((height / width) * STORYBOARD.width) / 2)
  return 2 * Math.min((HIGHEST * STORYBOARD.width) / 2, Math.max(1, half))
}
