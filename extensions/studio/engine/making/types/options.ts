import type { By } from '#packages/contracts'
import type { Way } from './ask.ts'
import type { InputRole } from './records.ts'

/** Settings in the person’s words. */
export interface StudioOptions {
  count?: number
  /** "square", "portrait", "tall", "wide" or "story". */
  shape?: string
  /** "16:9"; it goes before a shape. */
  aspect?: string
  seconds?: number
  quality?: string
  sound?: boolean
  scale?: number
  voice?: string
  language?: string
}

/** An attachment as functions take it: an id, or "@3.1" for a result of the project. */
export type InputGiven = string | { id: string; slot?: string; role?: InputRole }

/** What the four making functions take. */
export interface MakingInputFields extends StudioOptions {
  mode?: string
  part?: string
  prompt?: string
  inputs?: InputGiven[]
  via?: Way
  by?: By
  /** Folded into `by`. */
  model?: string
  project?: string
  version_of?: string
}
