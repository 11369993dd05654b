import type { FeatureState } from './types/feature-state.ts'

/**
 * What one area keeps in memory beside the app’s state, as long as that lives:
 *
 *     const uploads = perState(() => new Map<string, Upload>())
 *     uploads(n).get(id)
 */
export function perState<T>(make: (n: FeatureState) => T): (n: FeatureState) => T {
  const states = new WeakMap<FeatureState, { value: T }>()
  return (n) => {
    let state = states.get(n)
    if (!state) {
      state = { value: make(n) }
      states.set(n, state)
    }
    return state.value
  }
}
