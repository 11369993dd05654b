import { makeFrameSessions } from '#packages/contracts/tessary-crypto.ts'
import { headHashOf, personOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { nextN, openedNumbers } from './numbers.ts'

/** The sessions with all other devices, made on first use and kept as long as the engine. */
export function sessionsOf(n: FeatureState): NonNullable<FeatureState['sessions']> {
  n.sessions ??= makeFrameSessions({
    secret: () => n.secret,
    now: () => n.sw.wall(),
    open: () => n.link?.isOpen() === true,
    put: (frame) => n.link?.send(JSON.stringify(frame)) === true,
    nextN: (to) => nextN(n, to),
    head: () => headHashOf(n),
    handle: () => personOf(n)?.handle,
    opened: openedNumbers(n),
  })
  return n.sessions
}
