/** In this order. A step never goes back, except from "done". */
export type MakingStep = 'make' | 'start' | 'join' | 'done'

/** How far a machine is. It is in memory alone; a record that is gone means “removed”. */
export interface Making {
  at: MakingStep
  /** The last words of its progress. */
  line?: string
  failed?: { step: MakingStep; said: string }
  /** Only at "join". */
  ask?: PictureAsk
}

/** Which of four pictures the machine shows. */
export interface PictureAsk {
  choices: string[]
  /** The machine’s own, as its door tells it. */
  key: string
}

/** An install of a provider that is under way, or failed. */
export interface Getting {
  state: 'getting' | 'failed'
  line?: string
  said?: string
}
