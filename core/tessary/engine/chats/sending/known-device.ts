import { canSealTo, type DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import { ownOthers } from '../../device/records.ts'
import { heldOf } from '../../friends/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/** A device that a chat’s frames can go to: the person’s own, a friend’s or a group member’s. */
export function knownDevice(n: FeatureState, id: string): DevicePublic | undefined {
  const isIt = (device: DevicePublic) => device.id === id
  const own = ownOthers(n).find(isIt)
  if (own) return own
  for (const { head } of heldOf(n)) {
    const theirs = head.devices.find(isIt)
    if (theirs) return canSealTo(theirs.kind) ? theirs : undefined
  }
  return n.on.clashOfDevice(id)?.head.devices.find(isIt)
}
