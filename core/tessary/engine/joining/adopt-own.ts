import { type ChainDevice, type ChainLink, headOf } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../background.ts'
import { chainOf, personOf } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { reconcile } from '../link/reconcile.ts'
import { servedList } from '../list/served.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { claimsOf } from './claims.ts'
import { ownIn } from './own-in.ts'
import { makeBackupKey, trustLiteRoot } from './signed-in-by-phone.ts'
import { takeHandle } from './take-handle.ts'

/** Takes a handle whose list names this very device; false when it doesn’t. */
export async function adoptOwn(n: FeatureState, handle: string): Promise<boolean> {
  if (personOf(n)) return false
  const links = await servedList(n, handle).catch(() => undefined)
  if (!links || personOf(n) || n.closed.aborted) return false
  const ownDevice = ownIn(n, handle, links)
  if (!ownDevice) return false

  const byPhone = wasAddedByPhone(links, ownDevice)
  if (byPhone) trustLiteRoot(n, links)
  takeHandle(n, handle, links)
  const how = byPhone ? ', signed in by a phone' : ''
  log(
    n,
    ownDevice.since === 1
      ? `found its own claim of @${handle} on the server (its answer never came back here): joined as @${handle}`
      : `found itself on @${handle}’s list at v${ownDevice.since}${how}: joined as @${handle}`,
  )
  reconcile(n)
  changed(n)
  if (byPhone) void makeBackupKey(n)
  return true
}

/** For a home without a handle: one that it asked for may be its own by now. */
export function adoptAtStart(n: FeatureState) {
  if (personOf(n)) return
  void background(n, 'looking for the handle that this home asked for', () => adoptClaim(n))
}

/** Takes the first handle that was asked for and lists this device, the latest one first. */
export async function adoptClaim(n: FeatureState, except?: string) {
  // A list that nobody is named for is what a crash or a damaged file left of a handle.
  const listHandle = headOf(chainOf(n))?.handle
  const handles = listHandle ? [...claimsOf(n), listHandle] : [...claimsOf(n)]
  for (const handle of handles.reverse()) {
    if (handle !== except && (await adoptOwn(n, handle))) return
  }
}

function wasAddedByPhone(links: readonly ChainLink[], { since }: ChainDevice): boolean {
  const [first] = links
  return first?.lite === true && links[since - 1]?.by === first.devices[0]?.id
}
