import type { FeatureState } from '../types/feature-state.ts'

/** Signs the device on offer onto the list; `pick` is the id under the picture that was picked. */
export async function accept(n: FeatureState, pick?: string): Promise<void> {
  throw new Error(`not here yet: ${[n.started, pick]}`)
}
