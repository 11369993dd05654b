import { notBuilt } from '../state/not-built.ts'
import type { MediaWork } from '../types/job.ts'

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
  graph: FilterGraph,
  out: string,
  work: MediaWork = {},
): Promise<void> {
  return notBuilt('encodeGraph', graph, out, work)
}
