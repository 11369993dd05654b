import { notBuilt } from '../state/not-built.ts'
import type { MediaKind } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'

/** Writes an item’s thumbnail. `seconds` is a video’s length. */
export async function makeThumb(
  file: string,
  kind: MediaKind,
  item: string,
  seconds?: number,
  work: MediaWork = {},
): Promise<void> {
  return notBuilt('makeThumb', file, kind, item, seconds, work)
}

/** Writes it from the picture that came with the item. */
export async function thumbFromPicture(picture: string, item: string): Promise<void> {
  return notBuilt('thumbFromPicture', picture, item)
}

/** Writes an item’s large still preview; answers its path. */
export async function makePreview(file: string, item: string): Promise<string> {
  return notBuilt('makePreview', file, item)
}
