import type { Frame, FrameKind } from '#packages/contracts'
import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { sessionsOf } from './sessions.ts'

/**
 * The number that the frame went under, or undefined when it can’t go now. Without a session it
 * waits for one, and only then is `body` sealed: don’t change it after sending.
 */
export function send(
  n: FeatureState,
  to: DevicePublic,
  kind: FrameKind,
  body: object,
): number | undefined {
  // Somebody may have written this very device on their list.
  if (to.id === deviceOf(n)?.id) return undefined
  return sessionsOf(n).send(to, kind, body) || undefined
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
  const opened = sessionsOf(n).open(frame, from)
  if ('refused' in opened) {
    count(n, opened.refused)
    return undefined
  }
  return 'handshake' in opened ? 'handshake' : opened.body
}
