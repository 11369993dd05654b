import type { SteeringHandle } from '#packages/agent'
import { perEngine } from '#packages/engine'
import type { Worker } from '#packages/models'
import { spaces } from '../bound.ts'

/** A turn of the automation agent that is under way. */
export interface AgentTurn {
  task: string
  run: string
  session: string
  /** Through it the turn hears what is said meanwhile. */
  steering: SteeringHandle
  /** Settles once the turn has left the automation alone. */
  ended: Promise<void>
}

export interface TurnWords {
  text: string
  files?: string[]
  /** What is shown of a wake. */
  shown?: string
  origin?: string
}

/** By automation. */
export const agentTurns = perEngine(() => new Map<string, AgentTurn>())

/** The last turn of each session: the work that it handed on may come back to it. */
export const lastTurns = perEngine(() => new Map<string, { id: string; worker: Worker }>())

/** The automation agent works on it. */
export function isAtWork(automation: string): boolean {
  return agentTurns().has(automation)
}

/** The turn that hears what it is told: one that was stopped takes a moment to end, and answers nothing. */
export function hearingTurn(automation: string): AgentTurn | undefined {
  const turn = agentTurns().get(automation)
  return turn && !spaces().e.runs.isStopped(turn.run) ? turn : undefined
}

/** Ends the turn that this task stands for. */
export function stopSetUp(task: string) {
  for (const turn of agentTurns().values()) {
    if (turn.task === task) spaces().e.runs.stop(turn.run)
  }
}
