import { type Frame, isRecord } from '#packages/contracts'
import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import { changed } from '../../device/told.ts'
import { heardFrom } from '../../frames/heard.ts'
import { count, send } from '../../frames/send.ts'
import { takeFrame } from '../../frames/take-frame.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { answersOwed, writeAnswers } from './records.ts'

/** Takes a device’s word that an answer came; whether one was owed to it. */
export function gotAnswer(n: FeatureState, from: string, body: unknown): boolean {
  if (!isRecord(body) || body.said !== 'got') return false
  const owed = answersOwed(n)
  const others = owed.filter(({ id, to }) => id !== body.id || to.id !== from)
  if (others.length === owed.length) return false
  writeAnswers(n, others)
  changed(n)
  return true
}

/** Tells a device that its answer came; false when `body` is none that waits for that. */
export function ackAnswer(n: FeatureState, to: DevicePublic, body: unknown): boolean {
  if (!isRecord(body) || typeof body.id !== 'string') return false
  const { id, said } = body
  if (said === 'got' || said === 'added') return false
  send(n, to, 'friend', { said: 'got', id })
  return true
}

/** The device with that id, when an answer is owed to it. */
export function owedDevice(n: FeatureState, id: string): DevicePublic | undefined {
  return answersOwed(n).find(({ to }) => to.id === id)?.to
}

/**
 * A frame of somebody who is no friend, but is owed an answer: they can only say that it came. They
 * hear that theirs did, too, or two who removed each other would tell each other so for ever.
 */
export function fromOwed(n: FeatureState, device: DevicePublic, frame: Frame) {
  if (frame.kind !== 'friend' && frame.kind !== 'handshake') return count(n, 'untrusted')
  const body = takeFrame(n, device, frame)
  if (body === undefined) return
  heardFrom(n, device.id)
  if (body === 'handshake' || gotAnswer(n, device.id, body)) return
  ackAnswer(n, device, body)
  count(n, 'untrusted')
}
