import { changed } from '../device/told.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Ends the ask to a phone. */
export function stopLite(n: FeatureState) {
  if (!n.lite) return
  haltLite(n)
  n.lite = undefined
  changed(n)
}

/** Ends only what goes on by itself: the ask’s link and its timer. */
export function haltLite({ lite }: FeatureState) {
  lite?.asked?.timer?.()
  lite?.link?.want(false)
}
