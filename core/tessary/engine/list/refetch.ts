import type { ChainLink } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'

/**
 * Reads this home’s device list from the relay and keeps it when it holds. Gives its links, none
 * when nobody holds a list, or undefined when it can’t be read or was refused. Goes through `serial`.
 */
export async function refetch(n: FeatureState): Promise<readonly ChainLink[] | undefined> {
  throw new Error(`not here yet: ${n.started}`)
}
