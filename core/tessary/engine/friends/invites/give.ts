import { changed, log } from '../../device/told.ts'
import { reconcile } from '../../link/reconcile.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { openInvite, pendingOf } from './pending.ts'
import { putInvite } from './records.ts'

/** The invite was copied, shared or accepted: from now on it is kept. */
export function giveInvite(n: FeatureState, id: string) {
  const invite = openInvite(n, id)
  if (!pendingOf(n).has(id)) return
  putInvite(n, invite)
  pendingOf(n).delete(id)
  log(n, 'an invite was given')
  reconcile(n)
  changed(n)
}

/** The sheet was closed: an invite that nobody was given is no more. */
export function forgetInvite(n: FeatureState, id: string) {
  if (pendingOf(n).delete(id)) reconcile(n)
}

export function cancelInvite(n: FeatureState, id: string) {
  const { made, by } = openInvite(n, id)
  if (pendingOf(n).has(id)) return forgetInvite(n, id)
  putInvite(n, { id, made, state: 'cancelled', cancelled: n.sw.now(), by })
  log(n, 'an invite was cancelled')
  reconcile(n)
  changed(n)
}
