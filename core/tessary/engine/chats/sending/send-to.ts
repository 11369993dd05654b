import { FRAME_WINDOW_MS } from '#packages/contracts'
import type { DevicePublic, MessageBody, Receipt } from '#packages/contracts/tessary-crypto.ts'
import { send } from '../../frames/send.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/** Sends one frame of a chat, and remembers it for as long as it may be reported lost. */
export function sendTo(
  n: FeatureState,
  device: DevicePublic,
  ...[kind, body]: ['message', MessageBody] | ['receipt', Receipt]
): boolean {
  const number = send(n, device, kind, body)
  if (number === undefined) return false
  const now = n.sw.wall()
  // They lie in the order of their times.
  for (const [old, sends] of n.inflight) {
    if (sends.some(({ at }) => now - at < FRAME_WINDOW_MS)) break
    n.inflight.delete(old)
  }
  const receipt = kind === 'receipt' ? body : undefined
  const sends = n.inflight.get(number) ?? []
  n.inflight.set(number, [...sends, { to: device.id, at: now, ...(receipt && { receipt }) }])
  return true
}
