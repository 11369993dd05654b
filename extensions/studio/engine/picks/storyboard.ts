import { notBuilt } from '../state/not-built.ts'
import type { LibraryItem } from '../types/item.ts'
import { STORYBOARD } from '../types/numbers.ts'
import type { Storyboard } from '../types/view.ts'

/** The frames that stand best for a video. */
export async function storyboardPicks(
  video: LibraryItem,
  frames = STORYBOARD.usual,
): Promise<Storyboard> {
  return notBuilt('storyboardPicks', video, frames)
}
