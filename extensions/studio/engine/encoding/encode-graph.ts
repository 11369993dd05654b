import type { MediaWork } from '../types/job.ts'
import { EVEN_SIDES, encodeVideo, SAME_DATE } from './encode-video.ts'

export interface FilterGraph {
  /** ffmpeg’s arguments up to and with each `-i`. */
  inputs: string[]
  /** Its picture comes out as `[v]`, its sound as `[a]`. */
  graph: string
  sound: boolean
  /** Of the result, for the progress. */
  seconds: number
}

/** Writes what a filter graph gives as an MP4, both sides brought down to even. */
export async function encodeGraph(
  { inputs, graph, sound, seconds }: FilterGraph,
  out: string,
  work: MediaWork = {},
): Promise<void> {
  const picture = ['-filter_complex', `${graph};[v]${EVEN_SIDES}[even]`, '-map', '[even]']
  const heard = sound ? ['-map', '[a]', '-c:a', 'aac', '-b:a', '160k'] : []
  await encodeVideo(out, { source: [...inputs, ...picture, ...heard, ...SAME_DATE], seconds }, work)
}
