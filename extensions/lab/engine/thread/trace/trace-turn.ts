import type { TraceEvent } from '#packages/agent'
import type { HelperEvent } from '#packages/helpers'
import { notBuilt } from '../../not-built.ts'
import type { TraceHead } from '../../types/trace.ts'

/** Begins the trace of a chat’s turn `n`; gives what hears the agent and its coding helper. */
export function traceTurn(
  key: string,
  n: number,
  head: TraceHead,
): { trace(event: TraceEvent): void; helper(event: HelperEvent): void } {
  return notBuilt('a turn’s trace', key, n, head)
}
