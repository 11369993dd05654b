import { notBuilt } from '../state/not-built.ts'
import type { MediaKind } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'

/** When a photo or video was taken, by its file. Never fails. */
export async function readTaken(
  file: string,
  kind: MediaKind,
  work: MediaWork = {},
): Promise<number | null> {
  return notBuilt('readTaken', file, kind, work)
}
