import { reconcile } from './link/reconcile.ts'
import type { Area } from './types/areas.ts'
import type { FeatureState } from './types/feature-state.ts'

/** Starts the app once; what its areas hook up is undone at the stop. */
export function start(n: FeatureState, areas: readonly Area[]) {
  if (n.started) return
  for (const area of areas) {
    const undo = area.start?.(n)
    if (undo) n.stops.push(undo)
  }
  n.started = true
  reconcile(n)
}

export function stop(n: FeatureState) {
  n.link?.want(false)
  n.link = undefined
  n.awake?.stop()
  n.expiry?.()
  for (const undo of n.stops.splice(0)) undo()
  n.started = false
}
