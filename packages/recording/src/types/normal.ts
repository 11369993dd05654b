import type { Mask } from './mask.ts'

/** What is taken out of all that a recording keeps. */
export interface NormaliseOptions {
  home?: string
  /**
   * Never kept; those under 6 letters aren’t looked for. Read at each use: a getter can answer with
   * the keys as they are then.
   */
  secrets?: readonly string[]
  mask?: Mask
  /** Leaves ids whole, to pair those of two runs; never for a key. */
  ids?: 'keep'
}

/** Where two requests differ: one value, or the part of a long text around it. */
export interface Difference {
  /** "body.messages[2].content", or "(the whole request)". */
  path: string
  recorded: unknown
  now: unknown
}

/** An id of ours in a request. */
export interface FoundId {
  id: string
  prefix: string
  time?: number
  tail?: string
}

/** Ids of a recording with those of this run, as processes hand them to each other. */
export interface PairsJson {
  whole: [recorded: string, played: string][]
  /** The recorded ids without their time. */
  byTail: [recorded: string, played: string][]
}
