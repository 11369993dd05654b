import type { FeatureState } from '../types/feature-state.ts'

/**
 * To be called after every frame taken from a device, handshakes included: whoever was off, or not
 * heard since the link opened, gets what is owed to it.
 */
export function heardFrom(_n: FeatureState, _device: string) {
  throw new Error('not here yet')
}

/** That device’s link went, as the relay says. */
export function offNow(_n: FeatureState, _device: string) {
  throw new Error('not here yet')
}
