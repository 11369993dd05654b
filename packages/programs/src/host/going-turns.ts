import type { SteeringHandle } from '#packages/agent'
import { perEngine } from '#packages/engine'

/** A maker’s turn that is under way. */
export interface MakerTurn {
  task: string
  run: string
  session: string
  /** Through it the turn hears what is said meanwhile. */
  steering: SteeringHandle
  /** Settles once the turn has left the automation alone. */
  ended: Promise<void>
}

/** Those of all apps’ makers, by automation. */
export const goingTurns = perEngine(() => new Map<string, MakerTurn>())

/** The turn that works on an automation. */
export function goingTurn(automation: string): MakerTurn | undefined {
  return goingTurns().get(automation)
}
