import type { TaskId } from '../../types/grid.ts'
import type { ModelEntry, VideoSpec } from '../../types/model.ts'
import type { PriceView, RunEstimate, RunFacts, RunParams } from '../../types/prices.ts'

/** The run that a rule prices. */
export interface PricedRun {
  entry: ModelEntry
  task: TaskId
  params: RunParams
  facts: RunFacts
  view: PriceView
}

export interface VideoRun extends PricedRun {
  video: VideoSpec
  /** Whether it gets sound. */
  audio: boolean
  /** Its settings in words, "720p · silent"; empty when none is picked. */
  what: string
}

/** What a rule says of it: the lines, in US dollars, make up the cost. */
export interface RunPrice {
  lines: { label: string; amount: number }[]
  /** It costs at most this. */
  isMost?: boolean
  basis: string[]
  note?: string
  variable?: RunEstimate['variable']
}
