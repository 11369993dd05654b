import { makePairSecret, pairHash } from '#packages/contracts/tessary-crypto.ts'
import { ensureDevice } from '../device/key.ts'
import { changed, log } from '../device/told.ts'
import { servedList } from '../list/served.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Joining } from '../types/pairing.ts'
import { adoptOwn } from './adopt-own.ts'
import { rememberClaim } from './claims.ts'
import { pollLater } from './poll-joining.ts'
import { stopJoining } from './stop-joining.ts'
import { checkNoHandle, handleTyped, nobodys } from './typed-handle.ts'

/** Shows a link of this new computer’s, to paste on a computer that holds the handle. */
export async function startJoining(n: FeatureState, typed: string): Promise<void> {
  checkNoHandle(n)
  const handle = handleTyped(typed)
  await ensureDevice(n)
  // An Accept may have come after this home had stopped waiting for it.
  if (await adoptOwn(n, handle)) return
  if (!(await servedList(n, handle))) throw nobodys(handle)

  const secret = makePairSecret()
  const joining: Joining = { handle, secret, hash: pairHash(secret), state: 'waiting' }
  await holdJoining(n, joining)
  log(n, 'a new Mac’s link was made, for a handle that is taken')
  pollLater(n, joining)
  changed(n)
}

/** Holds a new joining in the place of another. */
export async function holdJoining(n: FeatureState, joining: Joining) {
  // Another press may have begun one while the relay was told of the last.
  while (n.joining) await stopJoining(n)
  checkNoHandle(n)
  // It may be accepted while this home is off: then the next start finds it.
  rememberClaim(n, joining.handle)
  n.joining = joining
}
