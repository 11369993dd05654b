import { FRAME_BYTES, type Frame } from '#packages/contracts'
import { makeFrameSessions } from '#packages/contracts/tessary-crypto.ts'
import { headHashOf, personOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { nextN, openedNumbers } from './numbers.ts'

/** The sessions with all other devices, made on first use and kept as long as the engine. */
export function sessionsOf(n: FeatureState): NonNullable<FeatureState['sessions']> {
  n.sessions ??= makeFrameSessions({
    secret: () => n.secret,
    now: () => n.sw.wall(),
    open: () => n.link?.isOpen() === true,
    put: (frame) => putOnLink(n, frame),
    nextN: (to) => nextN(n, to),
    head: () => headHashOf(n),
    handle: () => personOf(n)?.handle,
    opened: openedNumbers(n),
  })
  return n.sessions
}

/** Whether the link took it. One that is too big is lost alone: what waits behind it must go. */
function putOnLink(n: FeatureState, frame: Frame): boolean {
  const text = JSON.stringify(frame)
  if (text.length <= FRAME_BYTES) return n.link?.send(text) === true
  log(n, `a ${frame.kind} frame was too big to go`)
  return true
}
