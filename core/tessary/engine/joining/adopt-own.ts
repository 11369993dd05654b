import type { ChainDevice, ChainLink } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Takes a handle whose list names this very device; false when it doesn’t. */
export async function adoptOwn(n: FeatureState, handle: string): Promise<boolean> {
  throw new Error(`not here yet: ${[n.started, handle]}`)
}

/** This device, as the head of that handle’s list has it. */
export function ownIn(
  n: FeatureState,
  handle: string,
  links: readonly ChainLink[],
): ChainDevice | undefined {
  throw new Error(`not here yet: ${[n.started, handle, links]}`)
}
