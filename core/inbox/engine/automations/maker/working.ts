import type { SteeringHandle, TurnResult } from '#packages/agent'
import type { Problem } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import type { Worker } from '#packages/models'

/** A turn of the maker that is under way. */
export interface MakerTurn {
  task: string
  run: string
  /** Through it the turn hears what is said meanwhile. */
  steering: SteeringHandle
  /** Settles once the turn has left the automation alone. */
  ended: Promise<void>
}

/** By automation. */
export const makerTurns = perEngine(() => new Map<string, MakerTurn>())

export interface TurnWords {
  text: string
  /** What is shown of a wake. */
  shown?: string
  origin?: string
}

export interface TurnAsked {
  task: string
  run: string
  worker: Worker
  words: TurnWords
}

/** How a turn went: its answer, or why there is none. */
export interface TurnOutcome {
  answer?: TurnResult
  problem?: Problem
  saved: boolean
}
