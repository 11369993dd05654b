import { notBuilt } from '../state/not-built.ts'
import type { MediaWork } from '../types/job.ts'

/** Writes a video’s preview loop. */
export async function makeProxy(
  file: string,
  item: string,
  seconds?: number,
  work: MediaWork = {},
): Promise<void> {
  return notBuilt('makeProxy', file, item, seconds, work)
}
