import { changed } from '../device/told.ts'
import { refuseAtRelay } from '../pairing/refuse.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Ends the joining, at the relay too. */
export async function stopJoining(n: FeatureState): Promise<void> {
  const { joining } = n
  if (!joining) return
  haltJoining(n)
  n.joining = undefined
  changed(n)
  // Its computer would go on offering this device.
  if (joining.mac && joining.secret) await refuseAtRelay(n, joining.hash)
}

/** Ends only what goes on by itself. */
export function haltJoining({ joining }: FeatureState) {
  joining?.timer?.()
}
