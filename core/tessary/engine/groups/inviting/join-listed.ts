import { present } from '#packages/contracts'
import { memberOf } from '#packages/contracts/tessary-crypto.ts'
import { ownOthers, personOf } from '../../device/records.ts'
import { send } from '../../frames/send.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { keepRecord, settle } from '../changes/keep.ts'
import { headOfGroup, writeGroup } from '../records.ts'

/** Whether a group’s record names this person, also before they pressed Join. */
export function isListed(n: FeatureState, group: GroupFile): boolean {
  const head = headOfGroup(group)
  return head !== undefined && memberOf(head, personOf(n)?.handle ?? '') !== undefined
}

/** The person joins a group whose record names them already. */
export async function joinListed(n: FeatureState, group: GroupFile) {
  writeGroup(n, present({ ...group, invite: undefined }))
  settle(n, group, await keepRecord(n, group.id, group.changes))
  passOn(n, group)
}

/** On which computer Join was pressed only that one knows: the others take the record from it. */
export function passOn(n: FeatureState, { id, changes }: GroupFile) {
  for (const device of ownOthers(n)) {
    if (device.kind === 'mac') send(n, device, 'group', { group: id, changes })
  }
}
