import type { TrustedPhone } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Answers a phone’s request as the engine’s own door answers that phone. */
export async function answer(_n: FeatureState, _phone: TrustedPhone, _request: unknown) {
  throw new Error('not here yet')
}
