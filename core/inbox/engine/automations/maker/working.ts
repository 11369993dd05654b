import type { SteeringHandle } from '#packages/agent'
import { perEngine } from '#packages/engine'

/** A turn of the maker that is under way. */
export interface MakerTurn {
  task: string
  /** Through it the turn hears what is said meanwhile. */
  steering: SteeringHandle
}

/** By automation. */
export const makerTurns = perEngine(() => new Map<string, MakerTurn>())
