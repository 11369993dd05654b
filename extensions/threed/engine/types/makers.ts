import type { PullSpot, StageKey, Tier } from './model.ts'

/** Who makes 3D models on Runware. Name, logo, id and price come from the library of models. */
export interface ThreedMaker {
  id: string
  /** Runware’s id of the model. */
  air: string
  name: string
  short: string
  maker: string
  logo: string
  /** US dollars a model. */
  usd: number
  /** Billed by the time it runs, so its price is said with "about". */
  byTime: boolean
  /** The most letters of words; absent when it takes none, and a picture is drawn first. */
  words?: number
  picture: 'image' | 'images' | 'image+mask'
  /** The most pictures that it is sent. */
  photos: number
  /** So many set views, or a single picture. */
  exact?: number
  /** The names of the views, in the order in which the pictures are sent. */
  views?: string[]
  settings?: Record<string, string | number | boolean>
  /** How long it takes, in words. */
  takes: string
}

export type PictureMakerId = 'klein' | 'pro'

/** Who draws the picture first, for a maker that takes no words. */
export interface PictureMaker {
  id: PictureMakerId
  air: string
  name: string
  maker: string
  logo: string
  usd: number
  line: string
}

/** What is to be made, as far as plan and price go. */
export interface MakeAsk {
  words?: string
  photo?: string
  /** All but the first. */
  photos?: string[]
  tier?: Tier
  picture?: PictureMakerId
  pull?: PullSpot
}

export interface MakePlan {
  tier: Tier
  kind: 'words' | 'photo'
  maker: ThreedMaker
  picture?: PictureMaker
  /** The maker’s price and the picture’s. */
  usd: number
  why: string
  /** How many photos are sent. */
  count: number
  views?: string[]
  /** That the first maker of the line isn’t on the account, in words. */
  fallback?: string
}

export interface TierOffer {
  tier: Tier
  label: string
  usd: number
  words: string
  by: string
  short: string
  logo: string
  why: string
  fallback?: string
  /** How many photos may be given. */
  photos: number
  count: number
  views?: string[]
  sub: string
}

export interface PriceLine {
  key: Extract<StageKey, 'mask' | 'picture' | 'model'>
  what: string
  by: string
  logo: string
  usd: number
  words: string
}

/** What Runware has of this month’s money. */
export interface RunwareMonth {
  spent: number
  limit: number | null
  left: number | null
}

/** What the window shows before a make, and what a make is checked against. */
export interface MakePrice {
  lines: PriceLine[]
  total: number
  line: string
  /** Of words without a photo. */
  sent?: string
  via: 'Runware'
  connected: boolean
  month?: RunwareMonth
  /** Why it can’t be made now. */
  refusal?: string
  tier: Tier
  model: Pick<ThreedMaker, 'name' | 'logo' | 'air'>
  why: string
  fallback?: string
  tiers: TierOffer[]
  picture?: PictureMakerId
  pictures?: (Pick<PictureMaker, 'id' | 'name' | 'usd' | 'line'> & { words: string })[]
  photos: number
  count: number
  views?: string[]
  /** How more photos would help. */
  more?: string
  pull?: true
}

/** What a 3D task is made from: pictures and the mask as data addresses, else words. */
export interface TaskInput {
  images?: string[]
  mask?: string
  /** Runware’s id of a shape that is painted anew. */
  mesh?: string
  words?: string
}

export interface DrawnPicture {
  png: Buffer
  /** US dollars, when Runware told them. */
  cost?: number
}

export interface MadeModel {
  glb: Buffer
  cost?: number
  /** Of the Runware task. */
  uuid: string
}
