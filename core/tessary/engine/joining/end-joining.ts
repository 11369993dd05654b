import { changed, log } from '../device/told.ts'
import { refuseAtRelay } from '../pairing/refuse.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Joining } from '../types/pairing.ts'

/** The joining failed, `why` being one of `JOIN_SAYS`. */
export function endJoining(n: FeatureState, joining: Joining, why: string) {
  joining.timer?.()
  joining.state = 'refused'
  joining.why = why
  joining.secret = undefined
  log(
    n,
    joining.machine
      ? `the join didn’t sign this machine in: ${why}`
      : joining.copied
        ? 'the computer’s link pasted here didn’t sign it in'
        : 'the new Mac’s link didn’t sign it in',
  )
  changed(n)
}

/** The same, and the computer that waits for this device hears of it. */
export function refuseJoining(n: FeatureState, joining: Joining, why: string) {
  void refuseAtRelay(n, joining.hash)
  endJoining(n, joining, why)
}
