import { call, unexpected } from '../device/call.ts'
import { changed, log } from '../device/told.ts'
import { reconcile } from '../link/reconcile.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { movePairing } from './held-pairing.ts'

/** Ends the pairing from here. */
export async function refusePairing(n: FeatureState): Promise<void> {
  const { pairing } = n
  if (!pairing) return
  if (isUnderWay(pairing.state)) {
    const answer = await call(n, 'POST', '/pair/refuse', { hash: pairing.hash })
    // The relay knows it no more, or it ended there already.
    if (![200, 404, 409].includes(answer.status)) throw unexpected('POST /pair/refuse', answer)
    if (n.pairing?.hash === pairing.hash && isUnderWay(n.pairing.state)) {
      movePairing(n, { state: 'refused', why: 'here' })
      log(n, 'the pairing was refused here')
    }
  }
  reconcile(n)
  changed(n)
}

/** So that the device there hears that it ended; nothing here depends on it. */
export async function refuseAtRelay(n: FeatureState, hash: string) {
  await call(n, 'POST', '/pair/refuse', { hash }).catch(() => {})
}

function isUnderWay(state: string) {
  return state === 'open' || state === 'offered'
}
