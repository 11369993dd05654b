import type { FeatureState } from '../types/feature-state.ts'

/** Opens a pairing for a phone, which joins by the square or by six digits. */
export async function startPairing(n: FeatureState): Promise<void> {
  throw new Error(`not here yet: ${n.started}`)
}

/** Opens a pairing whose link another computer pastes. */
export async function startComputerLink(n: FeatureState): Promise<void> {
  throw new Error(`not here yet: ${n.started}`)
}
