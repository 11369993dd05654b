import type { FeatureState } from '../types/feature-state.ts'

/**
 * Takes a phone, another computer or a machine off the list; `told` says whether the relay took the
 * new list already.
 */
export async function removePhone(n: FeatureState, id: string): Promise<{ told: boolean }> {
  throw new Error(`not here yet: ${[n.started, id]}`)
}
