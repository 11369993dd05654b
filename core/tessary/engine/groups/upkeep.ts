import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf, ownOthers, personOf } from '../device/records.ts'
import { send } from '../frames/send.ts'
import { heldOf, pinnedOf } from '../friends/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Friend } from '../types/friends.ts'
import type { GroupFile } from '../types/groups.ts'
import { sendPending, triesAreOver } from './inviting/pending.ts'
import { forgetFailures } from './members/chains.ts'
import { clashOfDevice } from './members/clash.ts'
import { introduce } from './members/introduce.ts'
import { hasLeft, memberHead, recordKeepers } from './members/member-devices.ts'
import { revouch } from './members/revouch.ts'
import { groupsOf, headOfGroup } from './records.ts'
import { groupsIn, wasEverIn } from './state.ts'

/*
 * Whoever was off when a group changed didn’t hear of it. So two devices that meet again show each
 * other the newest change that they hold; the one that has more answers with what the other lacks.
 */

/** The link opened: friends are greeted already, and get the rest once they answer. */
export function groupsUp(n: FeatureState) {
  triesAreOver(n)
  forgetFailures(n)
  for (const friend of pinnedOf(n)) sendPending(n, friend)

  const ownId = deviceOf(n)?.id
  const groups = groupsIn(n)
  for (const group of groups) {
    if (headOfGroup(group)?.by.device === ownId) showToStrangers(n, group)
  }
  if (groups.some((group) => group.clash || lacksLists(n, group))) revouch(n)
}

/** A device is there that was off, or wasn’t heard since the link opened. */
export function bringGroups(n: FeatureState, device: string) {
  const own = ownOthers(n).find(({ id, kind }) => id === device && kind === 'mac')
  if (own) {
    for (const group of groupsOf(n)) {
      // What a computer of one’s own shows counts as wanted there.
      if (wasEverIn(n, group) && !group.invite) showHead(n, group, own)
    }
    return
  }
  const person = heldOf(n).find(({ head }) => head.devices.some(({ id }) => id === device))
  if (!person) return bringMember(n, device)
  triesAreOver(n, device)
  if (person.vouched === undefined) sendPending(n, person, device)
  for (const group of groupsIn(n)) {
    const keeper = keepersWith(n, group, person).find(({ id }) => id === device)
    if (!keeper) continue
    showHead(n, group, keeper)
    if (person.vouched !== undefined && !person.name) introduce(n, group.id, [person])
  }
}

/** Of somebody whose record here is another’s, or an ended friend’s. */
function bringMember(n: FeatureState, device: string) {
  const member = clashOfDevice(n, device)
  if (!member) return
  for (const group of groupsIn(n)) {
    const keeper = keepersWith(n, group, member).find(({ id }) => id === device)
    if (keeper) showHead(n, group, keeper)
  }
}

/** A friend’s device was heard: it may be new on their list. */
export function groupsHeard(n: FeatureState, handle: string, device: DevicePublic) {
  const friend = pinnedOf(n).find((pinned) => pinned.handle === handle)
  if (friend) sendPending(n, friend, device.id)
}

/** Asks to be let into a group that a friend put this person in, unless that is known here. */
export function askInto(n: FeatureState, id: string, device: DevicePublic) {
  const group = groupsOf(n).find((held) => held.id === id)
  if (!group || !wasEverIn(n, group)) send(n, device, 'group', { group: id, ask: 1 })
}

/** To the members who are no friends, whom nobody greets. */
function showToStrangers(n: FeatureState, group: GroupFile) {
  const friends = new Set(pinnedOf(n).map(({ handle, root }) => `${handle} ${root}`))
  const me = personOf(n)?.handle
  const members = headOfGroup(group)?.members.filter(({ handle }) => handle !== me) ?? []
  for (const stranger of members.filter(({ handle, root }) => !friends.has(`${handle} ${root}`))) {
    for (const device of keepersWith(n, group, stranger)) showHead(n, group, device)
  }
}

function showHead(n: FeatureState, group: GroupFile, device: DevicePublic) {
  send(n, device, 'group', { group: group.id, change: headOfGroup(group) })
}

/** The devices on which a person keeps the record of a group; none when they aren’t in it. */
function keepersWith(
  n: FeatureState,
  group: GroupFile,
  { handle, root }: Pick<Friend, 'handle' | 'root'>,
) {
  const member = headOfGroup(group)?.members.find((other) => other.handle === handle)
  return member?.root === root ? recordKeepers(n, group, member) : []
}

/** Whether a member’s list couldn’t be read yet, so that nothing can be sealed to them. */
function lacksLists(n: FeatureState, group: GroupFile): boolean {
  const members = headOfGroup(group)?.members ?? []
  return members.some((member) => !memberHead(n, group, member) && !hasLeft(n, group, member))
}
