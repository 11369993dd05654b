import type { ChainLink } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Takes the head that a frame of an own device named; one that isn’t held is read once. */
export function headSeen(n: FeatureState, head: string | undefined) {
  throw new Error(`not here yet: ${[n.started, head]}`)
}

/**
 * Whether a list with that head is held after at most one reading. `others` looks at other people’s
 * lists when it isn’t this home’s.
 */
export async function readAgainFor(
  n: FeatureState,
  head: string,
  others?: () => Promise<boolean>,
): Promise<boolean> {
  throw new Error(`not here yet: ${[n.started, head, others]}`)
}

/** Another person’s list, by its first device. */
export async function byRoot(
  n: FeatureState,
  root: string,
): Promise<readonly ChainLink[] | undefined> {
  throw new Error(`not here yet: ${[n.started, root]}`)
}
