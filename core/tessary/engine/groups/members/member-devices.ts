import type { ChainDevice, ChainLink, GroupMember } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'

/** Where a member’s copies go; none while their list isn’t held. This person’s own are all of theirs. */
export function memberDevices(
  _n: FeatureState,
  _group: GroupFile,
  _member: GroupMember,
): ChainDevice[] {
  throw new Error('not here yet')
}

/** The newest link of a member’s list that counts in that group. */
export function memberHead(
  _n: FeatureState,
  _group: GroupFile,
  _member: GroupMember,
): ChainLink | undefined {
  throw new Error('not here yet')
}
