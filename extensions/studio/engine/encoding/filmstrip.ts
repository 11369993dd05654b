import { notBuilt } from '../state/not-built.ts'
import type { Segment } from '../types/item.ts'

/** Writes frames side by side as one JPEG, of the whole video or of one stretch. */
export async function makeFilmstrip(
  file: string,
  seconds: number,
  out: string,
  frames: number,
  stretch?: Segment,
): Promise<void> {
  return notBuilt('makeFilmstrip', file, seconds, out, frames, stretch)
}
