import type { ChainDevice, GroupChange } from '#packages/contracts/tessary-crypto.ts'
import { ownOthers, personOf } from '../../device/records.ts'
import { log } from '../../device/told.ts'
import { send } from '../../frames/send.ts'
import { howMany } from '../../how-many.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { recordKeepers } from '../members/member-devices.ts'
import { headOfGroup } from '../records.ts'

/**
 * Sends a change to all who keep the record: whoever it takes out learns so by it, and whoever it
 * puts in.
 */
export function spread(
  n: FeatureState,
  before: GroupFile,
  { after, change }: { after: GroupFile; change: GroupChange },
) {
  const devices = [
    ...otherKeepers(n, before, headOfGroup(before)),
    ...otherKeepers(n, after, change),
    ...ownOthers(n).filter(({ kind }) => kind === 'mac'),
  ]
  const each = [...new Map(devices.map((device) => [device.id, device])).values()]
  const body = { group: after.id, change }
  const sent = each.filter((device) => send(n, device, 'group', body) !== undefined).length
  log(n, `a group’s change v${change.seq} went to ${howMany(sent, 'Mac')}`)
}

function otherKeepers(n: FeatureState, group: GroupFile, change?: GroupChange): ChainDevice[] {
  const me = personOf(n)?.handle
  const others = change?.members.filter(({ handle }) => handle !== me) ?? []
  return others.flatMap((member) => recordKeepers(n, group, member))
}
