import { checkFrame, type Frame } from '#packages/contracts'
import { type DevicePublic, verify } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { beganAnew } from './heard.ts'
import { lastN, setLastN } from './numbers.ts'
import { bodyOf, count } from './send.ts'
import { sessionsOf } from './sessions.ts'

/**
 * What a frame says that may come from that device alone; undefined when it isn’t taken, which is
 * counted. Its number is set with no wait after the check, so that no frame passes twice.
 */
export function takeFrame(
  n: FeatureState,
  from: DevicePublic,
  frame: Frame,
  notHere = 'not for this Mac',
): unknown {
  const checked = checkFrame(frame, {
    trusted: [from],
    lastN: (sender) => lastN(n, sender),
    now: n.sw.wall(),
    verify,
  })
  if (!checked.ok) {
    count(n, checked.why)
    return undefined
  }
  if (frame.to !== deviceOf(n)?.id || !n.secret) {
    count(n, notHere)
    return undefined
  }
  setLastN(n, from.id, frame.n)
  const before = sessionWith(n, from.id)
  const body = bodyOf(n, frame, from)
  const isNew = body === 'handshake' && sessionWith(n, from.id) !== before
  if (isNew && before !== 'starting') beganAnew(n, from.id)
  return body
}

/** The id of the session with a device; "starting" while this one waits for its answer. */
function sessionWith(n: FeatureState, device: string): string | undefined {
  const sessions = sessionsOf(n)
  const peerSession = sessions.held().find(({ peer }) => peer === device)
  return peerSession?.session ?? (sessions.talking(device) ? 'starting' : undefined)
}
