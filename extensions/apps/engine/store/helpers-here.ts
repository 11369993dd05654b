import { HELPER_IDS } from '#packages/contracts'
import { apps } from '../bound.ts'

/** Whether a coding helper is on this computer, signed in or not; known for a minute. */
export async function isHere(helper: string): Promise<boolean> {
  const { state } = await apps().e.helpers.detect(helper)
  return state !== 'not_installed'
}

/** The next question looks again. */
export function forgetHelpers(): void {
  for (const helper of HELPER_IDS) apps().e.helpers.forget(helper)
}
