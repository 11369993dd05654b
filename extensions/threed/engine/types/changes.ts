import type { LaidShape, PartChange } from '#packages/parts/src/threed/messages.ts'
import type { RunwareMonth } from './makers.ts'

export type LighterTarget = 'half' | 'quarter' | '50k'

/** What the lighter versions of a model would be. */
export interface LighterOffer {
  triangles: number
  offers: { target: LighterTarget; label: string; triangles: number; line: string }[]
  seconds: number
  line: string
}

/** What a new look from a photo costs. */
export interface LookPrice {
  by: string
  logo: string
  usd: number
  total: number
  words: string
  line: string
  connected: boolean
  month?: RunwareMonth
  refusal?: string
  triangles?: number
}

export interface HandChanges {
  model: string
  parts?: PartChange[]
  /** Each by the path of its file. */
  pictures?: (LaidShape & { path: string })[]
}
