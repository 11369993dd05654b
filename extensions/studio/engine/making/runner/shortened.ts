import type { FailureRecord } from '#packages/contracts'

/** The most that is kept of what a service said. */
export const MOST_WORDS = 4000

/** A failure as records keep it. */
export function shortened(failure: FailureRecord): FailureRecord {
  return { ...failure, message: failure.message.slice(0, MOST_WORDS) }
}
