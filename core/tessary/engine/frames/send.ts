import type { Frame, FrameKind } from '#packages/contracts'
import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** The number that the frame went under, or undefined when it can’t go now. */
export function send(
  n: FeatureState,
  to: DevicePublic,
  kind: FrameKind,
  body: object,
): number | undefined {
  throw new Error(`not here yet: ${[n.started, to, kind, body]}`)
}

/** Tallies a frame or message that is set aside, under a short reason. */
export function count(n: FeatureState, reason: string) {
  n.refused[reason] = (n.refused[reason] ?? 0) + 1
}

/**
 * What a frame that passed its checks says: "handshake" when it only was one, undefined when it
 * can’t be opened, which is counted.
 */
export function bodyOf(n: FeatureState, frame: Frame, from: DevicePublic): unknown {
  throw new Error(`not here yet: ${[n.started, frame, from]}`)
}
