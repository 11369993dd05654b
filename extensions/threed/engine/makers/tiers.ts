import { count as countOf, usd } from '#packages/contracts'
import type { MakePlan, PictureMakerId, TierOffer } from '../types/makers.ts'
import type { Tier } from '../types/model.ts'
import { planOf } from './plan-of.ts'
import { TIER_NAME } from './words.ts'

const TIERS: Tier[] = ['quick', 'good', 'best']

/** Quick, Good and Best, each with who would make it and for how much. */
export function tiersOf(
  kind: 'words' | 'photo',
  { picture, photos = 1 }: { picture?: PictureMakerId; photos?: number } = {},
): TierOffer[] {
  return TIERS.map((tier) => {
    // The picture is Quick’s choice: the others have their own.
    const plan = planOf({ tier, kind, photos, picture: tier === 'quick' ? picture : undefined })
    const { maker, usd: price, why, fallback, count, views } = plan
    return {
      tier,
      label: TIER_NAME[tier],
      usd: price,
      words: usd(price, { about: maker.byTime || 'rounded' }),
      by: maker.name,
      short: maker.short,
      logo: maker.logo,
      why,
      ...(fallback && { fallback }),
      photos: mostPhotos(tier, photos),
      count,
      ...(views && { views }),
      sub: `${fromWords(plan)} · ${maker.short}`,
    }
  })
}

/** How many photos a tier takes of someone who has given so many. */
export function mostPhotos(tier: Tier, photos: number): number {
  const { maker } = planOf({ tier, kind: 'photo', photos })
  return maker.exact ?? maker.photos
}

function fromWords({ kind, picture, maker, count }: MakePlan) {
  if (kind === 'words') return picture ? 'From words, a picture first' : 'From words'
  return count === maker.exact ? `${count} set views` : countOf(count, 'photo')
}
