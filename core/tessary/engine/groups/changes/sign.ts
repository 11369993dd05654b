import { missing } from '#packages/contracts'
import { type GroupPress, nextChange, signChange } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { groupOf, headOfGroup } from '../records.ts'
import { refusedBy } from '../says.ts'
import { signerOf } from '../signer.ts'
import { groupTitle } from '../title.ts'
import { keepRecord, settle } from './keep.ts'
import { spread } from './spread.ts'

/** What the person wants changed; who signs it, and when, is known here. */
export type Press = Omit<GroupPress, 'by' | 'at'>

/**
 * Signs a change on top of a group’s record, keeps it and sends it to all members; gives the group
 * as it is then. Only to be called within `serially`.
 */
export async function sign(n: FeatureState, id: string, press: Press): Promise<GroupFile> {
  groupOf(n, id)
  const { by, secret } = await signerOf(n)
  const before = groupOf(n, id)
  const head = headOfGroup(before)
  if (!head) throw missing('There is no such group.')
  const next = nextChange(head, { ...press, by, at: n.sw.wall() })
  if (!next.ok) throw refusedBy(next.why, groupTitle(n, head))

  const change = signChange(secret, next.change)
  const after = await keepRecord(n, id, [...before.changes, change])
  spread(n, before, { after, change })
  settle(n, before, after)
  return after
}
