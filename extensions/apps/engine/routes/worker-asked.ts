import type { By } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'

/** The worker that a request names; undefined when it names none. */
export function workerAsked(
  body: Record<string, unknown>,
  helpers: readonly string[],
): By | undefined {
  return notBuilt('workerAsked', body, helpers)
}
