import type { Card, FunctionContext, Job } from '#packages/contracts'
import type { DrawFailure, DrawOrder } from '../types/drawing.ts'

/** Carries a draw order out for a function: at once for an agent, as a job for a person’s press. */
export async function run(
  _order: DrawOrder,
  _ctx: FunctionContext,
): Promise<Omit<Card, 'state' | 'run'>> {
  throw new Error('not here yet')
}

/** Draws an order whose design is marked as being drawn already. */
export async function perform(
  _order: DrawOrder,
  _run?: string,
  _signal?: AbortSignal,
): Promise<Omit<Card, 'state' | 'run'>> {
  throw new Error('not here yet')
}

/** Handles jobs of the kind `design.draw`. */
export async function job(_order: unknown, _job: Job): Promise<void> {
  throw new Error('not here yet')
}

export function stopRun(_run: string): void {
  throw new Error('not here yet')
}

export function failureOf(_error: unknown, _order: DrawOrder): DrawFailure {
  throw new Error('not here yet')
}
