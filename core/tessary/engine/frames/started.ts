import type { Frame } from '#packages/contracts'
import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** A frame of a device that this one began a session with, whoever it is: `talking` names it. */
export function startedFrame(_n: FeatureState, _device: DevicePublic, _frame: Frame) {
  throw new Error('not here yet')
}
