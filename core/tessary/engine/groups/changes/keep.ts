import { present } from '#packages/contracts'
import { type GroupChange, memberOf } from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../../device/records.ts'
import { changed } from '../../device/told.ts'
import { reconcile } from '../../link/reconcile.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { introduce } from '../members/introduce.ts'
import { tidyVouched, type Vouched, vouch } from '../members/vouch.ts'
import { unpark } from '../parked.ts'
import { heldGroup, writeGroup } from '../records.ts'

/**
 * Writes a group’s record as it is now, and holds the lists of its members. Whoever was taken out of
 * it keeps the record, and learns nothing more of the others.
 */
export async function keepRecord(
  n: FeatureState,
  id: string,
  record: readonly GroupChange[],
): Promise<GroupFile> {
  const head = record.at(-1)
  const me = personOf(n)?.handle
  const isListed = head !== undefined && me !== undefined && memberOf(head, me) !== undefined
  const isIn = isListed && !heldGroup(n, id)?.invite
  const vouched: Partial<Vouched> = isIn ? await vouch(n, record) : {}
  n.closed.throwIfAborted()

  // A message may have been parked in it meanwhile.
  const current = heldGroup(n, id) ?? { id, changes: [], since: n.sw.now() }
  const waiting = current.asked?.filter(({ handle }) => !head || !memberOf(head, handle))
  const group = present({
    ...current,
    changes: [...record],
    asked: waiting?.length ? waiting : undefined,
    clash: isIn ? vouched.clash : current.clash,
    joining: isIn ? undefined : current.joining,
  })
  writeGroup(n, group)
  introduce(n, id, vouched.met ?? [])
  return group
}

/** What follows once a record has changed. */
export function settle(n: FeatureState, before: GroupFile | undefined, after: GroupFile) {
  const ask = before?.invite?.ask
  if (ask && !after.invite && n.e.asks.get(ask)?.state === 'waiting') n.e.asks.answer(ask, 'in')
  unpark(n, after.id)
  tidyVouched(n)
  reconcile(n)
  changed(n)
}
