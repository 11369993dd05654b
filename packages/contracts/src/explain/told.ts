import type { FailureRecord } from './types.ts'

/** What the lines and fixes are written with. */
export interface Told {
  record: FailureRecord
  /** The message as the service wrote it. */
  message: string
  /** The match of the exact failure’s words, its groups after the whole. */
  match: readonly (string | undefined)[]
  model: string
  /** The id that was sent. */
  id?: string
  service: string
  /** Where to add money at the service. */
  credits?: string
  /** Who answered behind the service, when it wasn’t the service itself. */
  upstream?: string
  /** The upstream, else the service. */
  who: string
  /** "Luma (through Runware)", or the service. */
  by: string
  /** Another model to use. */
  other?: string
  /** ", or use <other>", or nothing. */
  orOther: string
  /** The other service that the model runs through. */
  elsewhere?: string
  /** The refused field in our words, and what to do about it. */
  field?: { words: string; change: string }
  sentIndex: number | null
}

export interface LineAndFix {
  line: string
  fix: string
}
