import { notBuilt } from '../state/not-built.ts'
import type { Segment } from '../types/item.ts'
import type { SceneScore } from '../types/media.ts'
import { CUT_THRESHOLD, SHORTEST_CLIP } from '../types/numbers.ts'

/** The times of a video’s hard cuts, in order. All times here are seconds. */
export function computeCuts(
  scores: SceneScore[],
  length: number,
  threshold = CUT_THRESHOLD,
  shortestClip = SHORTEST_CLIP,
): number[] {
  return notBuilt('computeCuts', scores, length, threshold, shortestClip)
}

/** The parts between cuts, from 0 to the length. */
export function partsBetween(cuts: number[], length: number): Segment[] {
  const inside = cuts.filter((time) => time > 0 && time < length).sort((one, other) => one - other)
  const ends = [...new Set(inside), length]
  return ends.map((end, index) => ({ start: ends[index - 1] ?? 0, end }))
}

/** Tidy parts from whatever came from outside. */
export function cleanSegments(raw: unknown, length: number): Segment[] {
  return notBuilt('cleanSegments', raw, length)
}
