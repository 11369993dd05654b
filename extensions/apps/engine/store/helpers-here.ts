import type { HELPER_IDS } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'

/** Whether a coding helper is on this computer, signed in or not; known for a minute. */
export async function isHere(helper: (typeof HELPER_IDS)[number]): Promise<boolean> {
  return notBuilt('isHere', helper)
}

/** The next question looks again. */
export function forgetHelpers(): void {
  notBuilt('forgetHelpers')
}
