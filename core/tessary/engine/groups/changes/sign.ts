import type { GroupPress } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'

/** What the person wants changed; who signs it, and when, is known here. */
export type Press = Omit<GroupPress, 'by' | 'at'>

/**
 * Signs a change on top of a group’s record, keeps it and sends it to all members; gives the group
 * as it is then. Only to be called within `serially`.
 */
export async function sign(_n: FeatureState, _id: string, _press: Press): Promise<GroupFile> {
  throw new Error('not here yet')
}
