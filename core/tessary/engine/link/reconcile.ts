import type { FeatureState } from '../types/feature-state.ts'

/** Brings the link in line with what needs it. To be called after every change of that. */
export function reconcile(n: FeatureState) {
  if (!n.started) return
}

/** Dials again, at a relay that may have another address. */
export function redial(n: FeatureState) {
  n.link?.want(false)
  n.link = undefined
  reconcile(n)
}
