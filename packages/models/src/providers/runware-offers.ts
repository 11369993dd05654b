import { PICKS } from '../facts/picks.ts'
import type { Maker, UnitPrice } from '../facts/types.ts'
import { RUNWARE_VIDEOS, type RunwareVideo } from './runware-videos.ts'
import type { Offer } from './types.ts'

/** By the part of a Runware id before its colon: the maker’s id, its name and its logo. */
const MAKERS: ReadonlyMap<string, readonly [id: string, name: string, logo: string]> = new Map([
  ['google', ['google', 'Google', 'google']],
  ['alibaba', ['alibaba', 'Alibaba', 'wan']],
  ['xai', ['xai', 'xAI', 'xai']],
  ['klingai', ['kling', 'Kling', 'kling']],
  ['bytedance', ['bytedance-seed', 'ByteDance', 'bytedance-seed']],
  ['minimax', ['minimax', 'MiniMax', 'hailuo']],
  ['runway', ['runway', 'Runway', 'runway']],
  ['bfl', ['bfl', 'Black Forest Labs', 'bfl']],
  ['luma', ['luma', 'Luma', 'luma']],
  ['lightricks', ['lightricks', 'Lightricks', 'generic']],
  ['vidu', ['vidu', 'Vidu', 'generic']],
  ['pixverse', ['pixverse', 'PixVerse', 'generic']],
  ['heygen', ['heygen', 'HeyGen', 'heygen']],
])

/** The picks that run on Runware, at their list prices. */
export const RUNWARE_MADE: readonly Offer[] = PICKS.flatMap((pick) => {
  const { id, name = id, section = 'image', facts, line, runware } = pick
  if (!runware) return []
  const { air, usd, about } = runware
  return {
    id: air,
    name,
    section,
    maker: facts?.maker,
    logo: facts?.logo,
    takes: facts?.takes ?? ['words'],
    makes: facts?.makes ?? ['pictures'],
    price: { usd, per: section === '3d' ? 'model' : 'image', ...(about && { about }) },
    same: id,
    worth: line,
  }
})

/** The video models: each at its price in `live`, else about as it was when the table was made. */
export function videoOffers(live: (UnitPrice | undefined)[] = []): Offer[] {
  return RUNWARE_VIDEOS.map((video, at) => videoOffer(video, live[at]))
}

function videoOffer(video: RunwareVideo, live: UnitPrice | undefined): Offer {
  const { air, name, same, usd, takes, sound, worth } = video
  return {
    id: air,
    name,
    section: 'video',
    ...makerOfAir(air),
    takes,
    makes: sound ? ['video', 'sound'] : ['video'],
    price: live ?? { usd, per: 'second', about: true },
    same,
    worth,
  }
}

/** Who made a model, by its Runware id. */
export function makerOfAir(air: string): { maker: Maker; logo: string } {
  const prefix = air.split(':', 1)[0] ?? air
  const [id, name, logo] = MAKERS.get(prefix) ?? [prefix, prefix, 'generic']
  return { maker: { id, name }, logo }
}
