import type { FunctionContext } from '#packages/contracts'
import type { MakePlan, PictureMakerId } from './makers.ts'
import type {
  CaptureLevel,
  MakeStage,
  ModelVersion,
  PullSpot,
  StageKey,
  Tier,
  VersionFrom,
} from './model.ts'

/** The input of `threed.make`. */
export interface MakeInput {
  words?: string
  /** Paths on this computer. */
  photo?: string
  photos?: string[]
  pull?: PullSpot
  tier?: Tier
  picture?: PictureMakerId
  name?: string
  /** A model to make again, as a new version. */
  model?: string
}

/** All that a make has of its call: one that is taken up after a restart has no more. */
export type MakeContext = Pick<FunctionContext, 'run'>

/** A make on Runware, as its record was written. */
export interface MakeJob {
  /** The model’s. */
  id: string
  task: string
  v: number
  /** It is its model’s first. */
  fresh: boolean
  words?: string
  /** As data addresses. */
  photos: string[]
  pull?: PullSpot
  plan: MakePlan
  /** The person’s own choice of who draws the picture. */
  picture?: PictureMakerId
  /** The US dollars that it may cost. */
  agreed: number
}

/** What the stages of one make are told to: its record, task and run. */
export interface StageKit {
  /** Ends the make. */
  signal: AbortSignal
  mark(key: StageKey, patch: Partial<MakeStage>): void
  /**
   * Does one stage as a step of the run. What `cost` gives, in US dollars, is charged once: to stage,
   * run and `spent`.
   */
  timed<Result>(
    key: StageKey,
    words: string,
    work: () => Promise<Result>,
    cost?: (result: Result) => number | undefined,
  ): Promise<Result>
  /** US dollars so far. */
  spent(): number
}

/** A model that arrived, and what its version says of it. */
export interface Landing {
  id: string
  task: string
  /** The number asked for; the next free one is taken as it is written. */
  v: number
  /** When the make started. */
  t0: number
  glb: Buffer
  by: string
  from: VersionFrom
  tier?: Tier
  level?: CaptureLevel
  kit: Pick<StageKit, 'signal' | 'timed' | 'spent'>
  /** Of a change. */
  extra?: Pick<ModelVersion, 'change' | 'of' | 'line' | 'photo'>
  /** Words the summary in place of "Made “Chair” …". */
  summaryOf?(name: string, secs: number, spent: number): string
}

export interface BadEnd {
  id: string
  task: string
  /** A model without a version, which goes when its first make is stopped. */
  fresh: boolean
  signal: AbortSignal
  spent: number
  error: unknown
}
