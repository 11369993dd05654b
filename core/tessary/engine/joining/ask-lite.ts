/*
 * Asks the phone that began a handle's list to add this computer, and shows how that stands.
 * askLite first checks whether the list names this device already, and only otherwise reads the
 * list for its phone and opens a guest link. The progress lives in n.lite, which liteView turns
 * into an answer.
 */
import { badInput, present } from '#packages/contracts'
import { liteRootOf, makeMessageNonce, readWorkLink } from '#packages/contracts/tessary-crypto.ts'
import { ensureDevice } from '../device/key.ts'
import { chainOf, deviceOf, trustedOf } from '../device/records.ts'
import { originOf, sameServer } from '../device/settings.ts'
import { changed, log } from '../device/told.ts'
import { checkedHead } from '../list/checked-head.ts'
import { servedList } from '../list/served.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { AskedPhone, LiteAsk } from '../types/pairing.ts'
import { adoptOwn } from './adopt-own.ts'
import { rememberClaim } from './claims.ts'
import { guestLink } from './guest-link.ts'
import { ownIn } from './own-in.ts'
import { LITE_PHONE } from './signed-in-by-phone.ts'
import { haltLite } from './stop-lite.ts'
import { checkNoHandle, handleTyped, nobodys } from './typed-handle.ts'

export type LiteView =
  | { state: null }
  | {
      state: LiteAsk['state']
      handle: string
      /** This device’s id. */
      key?: string
      v?: number
      phone?: string
      backup?: true
    }

/** Asks the phone that began a handle’s list to take this computer; `pasted` may be its work link. */
export async function askLite(n: FeatureState, typed: string, pasted = ''): Promise<LiteView> {
  checkNoHandle(n)
  const handle = handleTyped(typed)
  // A pasted link is checked before a device is made or a list is read, so a wrong one changes
  // nothing.
  const work = pasted.trim() ? workSecret(n, handle, pasted) : undefined
  await ensureDevice(n)
  // The phone may have said yes after this home had stopped asking.
  if (await adoptOwn(n, handle)) {
    // For a device that the list's second link added, v is 2.
    n.lite = { handle, state: 'joined', ...present({ v: ownIn(n, handle, chainOf(n))?.since }) }
    return liteView(n)
  }
  const chain = await servedList(n, handle)
  if (!chain) throw nobodys(handle)
  // The home may have got a handle while the list was read.
  checkNoHandle(n)

  // An earlier ask is halted only now: a bad link or an unknown handle throws before this and
  // leaves it running.
  haltLite(n)
  // A list that fails the check and one that no phone began both end as 'not-lite'.
  const root = checkedHead(handle, chain) && liteRootOf(chain)
  if (root) askPhone(n, handle, { id: makeMessageNonce(), work, root, chain })
  else n.lite = { handle, state: 'not-lite' }
  changed(n)
  return liteView(n)
}

function askPhone(n: FeatureState, handle: string, asked: AskedPhone) {
  const lite: LiteAsk = { handle, state: 'asked', asked }
  // Written down before the link is wanted, so that adoptClaim can still find the handle after a
  // restart if the phone's yes never arrives.
  rememberClaim(n, handle)
  n.lite = lite
  // guestLink gets the very object that n.lite holds, so a state set on it shows in liteView.
  lite.link = guestLink(n, lite, asked)
  lite.link.want(true)
  log(n, 'this Mac asked a lite person’s phone to make it theirs')
}

/** The secret of the link that the phone shows, for whoever pasted one. */
function workSecret(n: FeatureState, handle: string, pasted: string): string {
  // Throws for text that isn't a work link, for another handle's link and for one from another
  // server; otherwise returns the secret.
  const link = readWorkLink(pasted)
  if (!link) throw badInput('That isn’t the link Add a work device shows on your phone.')
  if (link.handle !== handle) throw badInput(`That link is @${link.handle}’s, not @${handle}’s.`)
  if (!sameServer(link.origin, originOf(n))) {
    throw badInput('That link is for another Tessary server than this device’s.')
  }
  return link.secret
}

export function liteView(n: FeatureState): LiteView {
  const { lite } = n
  if (!lite) return { state: null }
  const { state, handle, asked, v, backup } = lite
  // The name comes from the trusted record with the id of the phone that was asked. It is shown
  // only once joined, and not when it equals LITE_PHONE.
  const phone = trustedOf(n).find(({ id }) => id === asked?.root.id)?.name
  return present({
    state,
    handle,
    key: deviceOf(n)?.id,
    v,
    phone: state === 'joined' && phone !== LITE_PHONE ? phone : undefined,
    backup,
  })
}
