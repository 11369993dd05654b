import { badInput } from '#packages/contracts'
import { fixed } from '#packages/media'
import type { LibraryItem } from '../types/item.ts'
import { STORYBOARD } from '../types/numbers.ts'
import type { Storyboard } from '../types/view.ts'
import { candidates } from './candidates.ts'
import { pick } from './pick.ts'

/** The frames that stand best for a video. */
export async function storyboardPicks(
  video: LibraryItem,
  frames = STORYBOARD.usual,
): Promise<Storyboard> {
  const { kind, seconds, probed } = video
  if (kind !== 'video' || seconds === undefined || !probed) {
    throw badInput('This only works on videos that have been read in.')
  }
  const count = Math.round(frames) || STORYBOARD.usual
  const size = Math.min(STORYBOARD.most, Math.max(STORYBOARD.least, count))
  const { frames: looked, shots } = await candidates(video)
  const best = looked.reduce((most, { quality }) => Math.max(most, quality), 0) || 1e-9
  return {
    picks: pick(looked, size, seconds).map(({ t, shot, quality }) => ({
      t: Number(fixed(t, 3)),
      shot,
      quality: Number(fixed(quality / best, 2)),
    })),
    shots,
    looked: looked.length,
  }
}
