import { perEngine } from '#packages/engine'
import type { HelperDriver, HelperSession } from '#packages/helpers'

/** A turn in progress. */
export interface LiveTurn {
  mod: HelperDriver
  /** Undefined until the helper is started, and for a turn in the cloud. */
  session?: HelperSession
  /** The turn’s number. */
  n: number
  /** By the helper’s own step id. */
  steps: Map<string, LiveStep>
  /** Ids of the asks that wait for the person. */
  pending: Set<string>
  /** Ends the poll. */
  unpoll?: () => void
  /** Where the helper works. */
  folder: string
  env?: Record<string, string>
  /** Ends a turn in the cloud. */
  abort?: AbortController
}

export interface LiveStep {
  /** The call id in the thread. */
  call: string
  tool: string
  /** The id of the run’s step. */
  run: string
  /** Of a tool that changes files: its input, and their texts before it ran. */
  input?: unknown
  was?: Record<string, string | null>
}

/** The turns in progress, by session. */
export const live = perEngine(() => new Map<string, LiveTurn>())

export function isLive(session: string): boolean {
  return live().has(session)
}
