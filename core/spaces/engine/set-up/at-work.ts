import type { SteeringHandle } from '#packages/agent'
import { perEngine } from '#packages/engine'

/** A turn of the automation agent that is under way. */
export interface AgentTurn {
  task: string
  run: string
  session: string
  /** Through it the turn hears what is said meanwhile. */
  steering: SteeringHandle
}

/** By automation. */
export const agentTurns = perEngine(() => new Map<string, AgentTurn>())

/** The automation agent works on it. */
export function isAtWork(automation: string): boolean {
  return agentTurns().has(automation)
}
