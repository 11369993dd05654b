import { notBuilt } from '../not-built.ts'
import type { PictureMakerId, TierOffer } from '../types/makers.ts'

/** Quick, Good and Best, each with who would make it and for how much. */
export function tiersOf(
  kind: 'words' | 'photo',
  { picture, photos = 1 }: { picture?: PictureMakerId; photos?: number } = {},
): TierOffer[] {
  return notBuilt('tiersOf', kind, picture, photos)
}
