import { changed } from '../device/told.ts'
import { reconcile } from '../link/reconcile.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Forgets all that belongs to the handle: this home has none then, and no device. */
export async function forgetHere(n: FeatureState) {
  try {
    await n.on.forget()
  } finally {
    reconcile(n)
    changed(n)
  }
}
