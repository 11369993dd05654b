import { usd } from '#packages/contracts'
import type { MakePlan, PictureMaker, ThreedMaker } from '../types/makers.ts'
import type { Tier } from '../types/model.ts'

export const TIER_NAME: Record<Tier, string> = { quick: 'Quick', good: 'Good', best: 'Best' }

export function priceWords({ usd: price, byTime }: ThreedMaker): string {
  return usd(price, { about: byTime || 'rounded' })
}

/** How many of the photos a maker is sent. */
export function sentCount({ exact, photos }: ThreedMaker, offered: number): number {
  if (offered === 0) return 0
  if (exact) return offered >= exact ? exact : 1
  return Math.min(offered, photos)
}

interface Why {
  tier: Tier
  kind: MakePlan['kind']
  maker: ThreedMaker
  picture?: PictureMaker
  photos: number
}

/** Who makes it, from what, for how much and how long, and what it is good at. */
export function whyOf({ tier, kind, maker, picture, photos }: Why): string {
  const { id, name, takes, views = [] } = maker
  const tail = `${priceWords(maker)}, ${takes}.`
  const rough = 'The fastest; edges can come out rough.'
  if (picture) {
    const look = tier === 'quick' ? rough : 'At its finest grid and textures.'
    return `${name} makes it from a picture of it drawn first: ${tail} ${look}`
  }

  const n = sentCount(maker, photos)
  const many = n > 1
  const more = photos > n ? ` (the first ${many ? `${n} ` : ''}of your ${photos})` : ''
  const photo = many ? `your ${n} photos${more}` : `your photo${more}`
  const from = kind === 'words' ? 'straight from your words' : `from ${photo}`
  const order = many ? ` (${views.slice(0, n).join(', ')}, in that order)` : ''
  const what = kind === 'words' ? 'you describe' : many ? 'the photos show' : 'the photo shows'
  const clean = `${name} makes it ${from}, with cleaner shapes and textures: ${tail}`
  switch (id) {
    case 'trellis':
      return `${name} makes it from ${photo}: ${tail} ${rough}`
    case 'trellis-fine':
      return `${name} makes it from ${photo} at its finest grid and textures: ${tail}`
    case 'hunyuan-pro':
      return many
        ? `${name} makes it from your 8 set views, watertight and clean: ${priceWords(maker)} ($0.375 a model, $0.15 more for the set views), ${takes}.`
        : clean
    case 'hunyuan':
      return clean
    case 'tripo':
      return `${name} makes it ${from}${order}: ${tail}`
    case 'meshy':
      return `${name} makes it ${from}; it keeps hard edges and flat faces clean: ${tail}`
    default:
      return `${name} makes it ${from}, closest to what ${what}, with clean materials: ${tail}`
  }
}
