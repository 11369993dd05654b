import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { FriendBody } from '../../types/friends.ts'

/** Owes an answer to one device: it goes now, and again until that device says that it came. */
export function owe(_n: FeatureState, _to: DevicePublic, _body: FriendBody) {
  throw new Error('not here yet')
}

export function oweAll(n: FeatureState, devices: readonly DevicePublic[], body: FriendBody) {
  for (const device of devices) owe(n, device, body)
}

/** Lets go of what is owed to devices that are gone. */
export function letGoAnswers(_n: FeatureState, _devices: readonly string[]) {
  throw new Error('not here yet')
}
