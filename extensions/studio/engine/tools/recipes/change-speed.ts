import { fixed, input } from '#packages/media'
import { encodeGraph, type FilterGraph } from '../../encoding/encode-graph.ts'
import type { LibraryItem } from '../../types/item.ts'
import type { MediaWork } from '../../types/job.ts'
import { sizeOf } from '../size-of.ts'
import { scaleTo } from './change-video.ts'
import { type VideoSource, videoSource } from './video-source.ts'

/** The shorter side in pixels above which making new frames takes too long. */
const MOST_SIDE = 1080

/** Frames a second of smooth slow motion. */
const SMOOTH = 60

/** ffmpeg changes a tempo by 2 at most without a loss. Slower than half, speech is only noise. */
const TEMPOS: Record<number, string> = {
  0.5: 'atempo=0.5',
  1: '',
  2: 'atempo=2',
  4: 'atempo=2,atempo=2',
}

/** Plays a video so many times as fast, with the frames that it has. */
export async function changeSpeed(
  item: LibraryItem,
  speed: number,
  out: string,
  work: MediaWork,
): Promise<void> {
  const source = await videoSource(item, work)
  const picture = `setpts=(PTS-STARTPTS)/${speed},fps=${fixed(source.fps, 3)}`
  await encodeGraph(speedGraph(source, speed, picture), out, work)
}

/** Slows a video down with new frames in between; by 1 it only gets these. */
export async function slowDown(
  item: LibraryItem,
  speed: number,
  out: string,
  work: MediaWork,
): Promise<void> {
  const source = await videoSource(item, work)
  const rate = speed === 1 ? SMOOTH : Math.min(source.fps, SMOOTH)
  const smaller = sizeOf(item).shorter > MOST_SIDE ? `${scaleTo(item, MOST_SIDE)},` : ''
  const between = 'mi_mode=mci:mc_mode=aobmc:me_mode=bidir:vsbmc=1'
  const frames = `minterpolate=fps=${fixed(rate / speed, 3)}:${between}`
  const slower = `setpts=PTS/${speed},fps=${fixed(rate, 3)}`
  const picture = `setpts=PTS-STARTPTS,${smaller}${frames},${slower}`
  await encodeGraph(speedGraph(source, speed, picture), out, work)
}

function speedGraph(
  { file, seconds, sound }: VideoSource,
  speed: number,
  picture: string,
): FilterGraph {
  const tempo = TEMPOS[speed]
  const isHeard = sound && tempo !== undefined
  const heard = ['asetpts=PTS-STARTPTS', tempo].filter(Boolean).join(',')
  return {
    inputs: input(file),
    graph: `[0:v:0]${picture},format=yuv420p[v]${isHeard ? `;[0:a:0]${heard}[a]` : ''}`,
    sound: isHeard,
    seconds: seconds / speed,
  }
}
