import type { RefFrame } from '../types/rows.ts'

/** Fetches a frame’s picture again at twice the scale; undefined when there is no such frame. */
export async function sharpen(_project: string, _ref: string): Promise<RefFrame | undefined> {
  throw new Error('not here yet')
}
