import { personOf } from '../../device/records.ts'
import { send } from '../../frames/send.ts'
import { pinnedOf } from '../../friends/records.ts'
import { memberDevices } from '../../groups/members/member-devices.ts'
import { groupsOf, headOfGroup } from '../../groups/records.ts'
import { stateOf } from '../../groups/state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { receiptsAgain } from './receipts.ts'

/**
 * Lets the members of groups who are no friends hear that this computer is there, as the link opens.
 * The relay tells nobody, and friends alone greet each other: without it both sides would go on
 * keeping what they owe. It names nothing, and whoever hears it answers with what is owed.
 */
export function chatsUp(n: FeatureState) {
  receiptsAgain(n)
  const me = personOf(n)?.handle
  const friends = new Set(pinnedOf(n).map(({ root }) => root))
  const members = groupsOf(n)
    .filter((group) => stateOf(n, group) === 'in')
    .flatMap((group) => {
      const others = headOfGroup(group)?.members.filter(({ handle }) => handle !== me) ?? []
      return others
        .filter(({ root }) => !friends.has(root))
        .flatMap((member) => memberDevices(n, group, member))
    })
  const devices = new Map(members.map((device) => [device.id, device]))
  for (const device of devices.values()) send(n, device, 'hello', { kind: 'mac', back: true })
}
