import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Owes a new computer of the person’s all people, groups and chats, and begins to send them. */
export function carryTo(_n: FeatureState, _computer: DevicePublic) {
  throw new Error('not here yet')
}
