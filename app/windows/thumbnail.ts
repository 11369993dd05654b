import { notBuilt } from '../not-built.ts'
import type { Platform } from '../platform/types.ts'

/** A small picture of a file as a data address; null when none can be made. */
export async function thumbnailOf(
  platform: Platform,
  path: string,
  side: number,
): Promise<string | null> {
  return notBuilt('thumbnailOf', platform, path, side)
}
