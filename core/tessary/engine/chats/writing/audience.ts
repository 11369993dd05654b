import { blocked, isGroupId } from '#packages/contracts'
import {
  type DevicePublic,
  type GroupHead,
  groupHeadOf,
} from '#packages/contracts/tessary-crypto.ts'
import { ownOthers } from '../../device/records.ts'
import { sealable } from '../../friends/devices.ts'
import { pinnedOf } from '../../friends/records.ts'
import { memberDevices } from '../../groups/members/member-devices.ts'
import { headOfGroup, heldGroup } from '../../groups/records.ts'
import { stateOf } from '../../groups/state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Here } from './writer.ts'

/** Where what is written in a chat goes. */
export interface Audience {
  /** A handle or a group’s id. */
  to: string
  group?: GroupHead
  copies: Copy[]
}

interface Copy {
  device: DevicePublic
  /** The handle of the device’s person. */
  who: string
}

/** Refused where the person can’t write. `here` is what that refusal calls this device. */
export function audienceOf(n: FeatureState, me: string, chat: string, here: Here): Audience {
  const own = ownOthers(n).map((device) => ({ device, who: me }))
  if (chat === 'self') return { to: me, copies: own }
  if (isGroupId(chat)) return groupAudience(n, me, chat, own)

  const friend = pinnedOf(n).find(({ handle }) => handle === chat)
  if (!friend) {
    throw blocked(
      'That person isn’t in your tessary.',
      `Talking needs their list pinned on this ${here}, and theirs pinning yours.`,
    )
  }
  return {
    to: chat,
    copies: [...own, ...sealable(friend.head).map((device) => ({ device, who: chat }))],
  }
}

function groupAudience(n: FeatureState, me: string, id: string, own: readonly Copy[]): Audience {
  const group = heldGroup(n, id)
  const head = group && headOfGroup(group)
  if (!group || !head || stateOf(n, group) !== 'in') {
    throw blocked('You aren’t in this group.', 'Only its members write in it.')
  }
  const theirs = head.members
    .filter(({ handle }) => handle !== me)
    .flatMap((member) =>
      memberDevices(n, group, member).map((device) => ({ device, who: member.handle })),
    )
  return { to: id, group: groupHeadOf(head), copies: [...own, ...theirs] }
}
