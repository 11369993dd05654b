import type { Frame } from '#packages/contracts'
import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { count } from './send.ts'
import { takeFrame } from './take-frame.ts'

/**
 * A frame of a device that this one began a session with, whoever it is: `talking` of the sessions
 * names it. Only its handshake is taken.
 */
export function startedFrame(n: FeatureState, device: DevicePublic, frame: Frame) {
  if (frame.kind === 'handshake') takeFrame(n, device, frame)
  else count(n, 'untrusted')
}
