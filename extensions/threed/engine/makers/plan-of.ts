import { roundUsd } from '#packages/contracts'
import type { MakePlan, PictureMakerId } from '../types/makers.ts'
import type { Tier } from '../types/model.ts'
import { MAKERS, type MakerId, PICTURES } from './makers.ts'
import { missingNow } from './memory.ts'
import { sentCount, TIER_NAME, whyOf } from './words.ts'

type Line = [MakerId, ...MakerId[]]

const SET_VIEWS = 8
const PHOTOS_GOOD: Line = ['tripo', 'rodin', 'meshy', 'hunyuan', 'trellis-fine']

/** The makers of each tier, in the order in which they are tried. */
const LINES: Record<Tier, Record<'words' | 'photo' | 'photos' | 'views', Line>> = {
  quick: { words: ['trellis'], photo: ['trellis'], photos: ['trellis'], views: ['trellis'] },
  good: {
    words: ['hunyuan', 'trellis-fine'],
    photo: ['hunyuan', 'trellis-fine'],
    photos: PHOTOS_GOOD,
    views: PHOTOS_GOOD,
  },
  best: {
    words: ['meshy', 'rodin', 'hunyuan', 'trellis-fine'],
    photo: ['rodin', 'meshy', 'hunyuan', 'trellis-fine'],
    photos: ['rodin', 'tripo', 'meshy', 'hunyuan', 'trellis-fine'],
    views: ['hunyuan-pro', 'rodin', 'tripo', 'meshy', 'hunyuan', 'trellis-fine'],
  },
}

interface Given {
  tier: Tier
  kind: MakePlan['kind']
  picture?: PictureMakerId
  /** How many. */
  photos?: number
}

/** Who makes it by the tier and what is given, without those that the account lacks. */
export function planOf({ tier, kind, picture: choice, photos = 1 }: Given): MakePlan {
  const n = kind === 'words' ? 0 : Math.max(1, photos)
  const line = LINES[tier][givenOf(n)]
  const missing = missingNow()
  const [first] = line
  const id = line.find((one) => !missing.includes(MAKERS[one].air)) ?? line.at(-1) ?? first
  const maker = MAKERS[id]
  const drawsFirst = kind === 'words' && maker.words === undefined
  const picture = drawsFirst ? PICTURES[choice ?? (tier === 'quick' ? 'klein' : 'pro')] : undefined
  const count = sentCount(maker, n)
  const views = count > 1 ? maker.views?.slice(0, count) : undefined
  const plan: MakePlan = {
    tier,
    kind,
    maker,
    usd: roundUsd(maker.usd + (picture?.usd ?? 0)),
    why: whyOf({ tier, kind, maker, picture, photos: n }),
    count,
  }
  if (picture) plan.picture = picture
  if (views) plan.views = views
  if (id !== first) {
    const instead = id === 'trellis-fine' ? `${maker.name} at its finest` : maker.name
    plan.fallback = `${MAKERS[first].name} isn’t on your Runware account, so ${TIER_NAME[tier]} uses ${instead} instead.`
  }
  return plan
}

function givenOf(photos: number) {
  if (photos === 0) return 'words'
  if (photos >= SET_VIEWS) return 'views'
  return photos > 1 ? 'photos' : 'photo'
}
