import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import type { LighterOffer } from './changes.ts'
import type { ModelPart } from './glb.ts'
import type { RunwareMonth, TierOffer } from './makers.ts'
import type {
  CaptureLevel,
  ChangeKind,
  ExportRecord,
  MakeStage,
  ModelFrom,
  ModelState,
  ModelVersion,
  RenderRecord,
  Tier,
} from './model.ts'

/* What the screen, Chat and Design read. Files are given as addresses of the door. */

export interface ThreedHome {
  models: ModelListCard[]
  month: RunwareMonth | null
  balance: { usd: number; at: number } | null
  connected: boolean
  /** Whether this computer can render. */
  renders: boolean
  tier: Tier
}

export interface ModelListCard {
  id: string
  name: string
  state: ModelState
  line: string
  picture?: string
  /** The picture shows the model itself, not what it was made from. */
  rendered?: true
  at: number
  version: number
  /** The tier or level, by name. */
  pick?: string
  cost: number
  mac?: true
  stage?: Pick<MakeStage, 'label' | 'by'>
}

export type MakeState = 'working' | 'done' | 'failed' | 'stopped'

export interface MakingView {
  task: string
  started: number
  ended?: number
  tier?: Tier
  tierName?: string
  level?: CaptureLevel
  levelName?: string
  way: string
  mac: boolean
  model: string
  logo: string
  fallback?: string
  secs: number
  stages: MakeStage[]
  cost: number
  line?: string
  /** What stopping would still cost. */
  stop?: string
  state: MakeState
}

export interface ModelDetail {
  id: string
  name: string
  state: ModelState
  line: string
  from: ModelFrom
  way: string
  current: number
  /** Newest first, as the renders. */
  versions: (Omit<ModelVersion, 'line'> & { line: string; sizeWords: string; current: boolean })[]
  renders: (RenderRecord & { src: string })[]
  exports: ExportRecord[]
  cost: number
  /** The page that draws it. */
  view: string | null
  making: MakingView | null
  why?: string
  where: string
  triangles?: number
  bytes?: number
  source?: string
  cover?: string
  level?: CaptureLevel
  tier?: Tier
  change?: ChangeKind
  /** By whom the version in use was first made. */
  made: string | null
  parts: ModelPart[]
  lights: ModelLights
  lighter?: LighterOffer
  tiers: TierOffer[]
}

/** A model’s last make, as Chat shows it. */
export interface MakeCard {
  model: string
  name: string
  state: MakeState
  line: string
  maker: string
  logo: string
  fallback?: string
  secs: number
  cost: number
  about: number
  mac?: true
  stages: Pick<
    MakeStage,
    'key' | 'label' | 'state' | 'by' | 'logo' | 'secs' | 'usd' | 'about' | 'now' | 'pct'
  >[]
  picture?: { src: string; title: string; sub: string }
  view?: string
  still?: string
  stop?: string
  why?: string
  ready?: string
  open: string
}

/** Paths on this computer. */
export interface ModelFiles {
  folder: string
  glb?: string
  still?: string
}
