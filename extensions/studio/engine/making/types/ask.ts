import type { By } from '#packages/contracts'
import type { GridTask, InputProblem, MakingPart, MediaItem } from './grid.ts'
import type { ModelEntry } from './model.ts'
import type { PriceLine, RunEstimate, RunFacts, RunParams } from './prices.ts'
import type {
  MakingAttachment,
  MakingProject,
  MakingRequest,
  MakingService,
  OutputKind,
} from './records.ts'

/** A service that some models share with another. */
export type Way = Extract<MakingService, 'openrouter' | 'runware'>

/** What somebody wants made. */
export interface MakingAsk {
  /** A part’s id. */
  part: string
  by?: By
  /** In place of a model in `by`. */
  model?: string
  prompt: string
  attachments: MakingAttachment[]
  params: RunParams
  via?: Way
  project?: string
  /** The request to make again. */
  versionOf?: string
  /** Whom it is for: an app or a chat, by name. */
  from?: string
  source?: string
  toLibrary?: boolean
}

/** What an attachment is; 0 for what isn’t known. */
export interface AttachmentFacts {
  kind: OutputKind
  width: number
  height: number
  duration: number
}

/** What `validate` is told of the attachments. */
export interface RunShape {
  prompt: string
  photos: number
  /** The clips’ lengths in order. */
  clips: number[]
  audioSeconds: number
  texts: number
  /** Absent while nobody knows their roles. */
  items?: MediaItem[]
}

export interface ModelChoice {
  model: ModelEntry
  /** Named in the ask, the person’s default, or Studio’s pick. */
  by: 'you' | 'set' | 'default'
  /** Sentences, the last without its full stop. */
  note?: string
}

/** One of two services that could run it. */
export interface WayChoice {
  via: Way
  cost: number | null
  /** US dollars left there; null when unknown. */
  balance: number | null
  /** Why it can’t. */
  problem: string | null
}

/** An ask that was read: the model is chosen, its settings are settled. */
export interface PreparedRequest {
  part: MakingPart
  task: GridTask
  model: ModelEntry
  /** With the roles that they were given. */
  refs: MakingAttachment[]
  prompt: string
  params: RunParams
  facts: RunFacts
  /** A sentence for each setting that had to change. */
  changed: string[]
  /** Files must go to the person’s bucket. */
  upload: boolean
  items: MediaItem[]
  problems: InputProblem[]
  /** Why the service wouldn’t take it. */
  refused?: string
  chosen: ModelChoice

  /** For a model on two services, OpenRouter first. */
  choices?: WayChoice[]
  /** The ask names the service. */
  picked?: boolean
  /** Both can take it, and nobody picked. */
  unpicked?: boolean
  /** Why one of them does it, in a sentence. */
  way?: string
  /** Why Runware can’t. */
  notRunware?: string
}

/** What an ask costs, and whether it may be sent. */
export interface PriceCard extends Pick<PreparedRequest, 'params' | 'changed'> {
  model: string
  task: string
  cost: number | null
  via: MakingService
  choices?: WayChoice[]
  picked?: boolean
  lines: PriceLine[]
  /** Who didn’t press is asked first. */
  overAskFirst: boolean
  /** The month’s limit can’t take it. */
  overCap: boolean
  monthSpent: number
  monthCap: number | null
  balance: number | null
  note: string | null
  bound: RunEstimate['bound']
  basis: string[]
  refusal: string | null
  fix: string | null
  warnings: string[]
  /** As the model will read it, where attachments are named in it. */
  prompt: string | null
}

/** What a send gives. Without a job nothing is being made: the person said no, or stopped it. */
export interface SentRequest {
  request: MakingRequest
  project: MakingProject
  estimate: PriceCard
  job: string | null
  /** The person said not now. */
  declined?: true
}
