import type { FeatureState } from '../../types/feature-state.ts'
import type { Clash, ClashingMember, GroupFile } from '../../types/groups.ts'
import { groupsOf } from '../records.ts'

/** What stands in a group of a member whose keys aren’t those held here under their handle. */
export function clashIn({ clash }: Pick<GroupFile, 'clash'>, handle: string): Clash | undefined {
  // Handles are other people’s words, and "constructor" is one.
  return clash && Object.hasOwn(clash, handle) ? clash[handle] : undefined
}

/** The clashing member, in any group, whose list names that device. */
export function clashOfDevice(n: FeatureState, device: string): ClashingMember | undefined {
  for (const { clash = {} } of groupsOf(n)) {
    for (const [handle, { root, by, head }] of Object.entries(clash)) {
      if (head?.devices.some(({ id }) => id === device)) return { handle, root, by, head }
    }
  }
  return undefined
}
