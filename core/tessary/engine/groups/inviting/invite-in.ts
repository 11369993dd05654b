import type { Ask } from '#packages/contracts'
import {
  changeHash,
  type GroupChange,
  memberOf,
  mergeRecords,
} from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../../device/records.ts'
import { changed, log } from '../../device/told.ts'
import { count } from '../../frames/send.ts'
import { pinnedOf } from '../../friends/records.ts'
import { reconcile } from '../../link/reconcile.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import type { GroupFile, GroupInvite } from '../../types/groups.ts'
import { whyRefused } from '../members/why-refused.ts'
import { groupsOf, headOfGroup, heldGroup, writeGroup } from '../records.ts'
import { stateOf } from '../state.ts'
import { inviterDevice } from './pending.ts'

/**
 * A friend asks this person into a group. Until they press Join nothing of theirs goes to it, and
 * nobody in it is held here.
 */
export async function inviteIn(n: FeatureState, from: Sender, id: string, given: unknown) {
  const friend = inviterOf(n, from)
  if (!friend || !Array.isArray(given) || given.length === 0) return count(n, 'group invite')
  const earlier = heldGroup(n, id)
  if (earlier && stateOf(n, earlier) === 'in') return
  // A Join that went to somebody who is a friend no more leads nowhere.
  if (earlier?.joining && inviterDevice(n, earlier.joining)) return

  const whole = mergeRecords([], given)
  if (whole.kind !== 'take') return count(n, 'group invite')
  const theirs = whole.record
  const why = await whyRefused(n, [], theirs)
  if (why) return count(n, `group invite ${why}`)
  const [first] = theirs
  if (!first || changeHash(first) !== id) return count(n, 'group invite id')
  const head = theirs.at(-1) ?? first
  const inviter = memberOf(head, friend.handle)
  const isIn = memberOf(head, personOf(n)?.handle ?? '') !== undefined
  if (isIn || !inviter?.admin || inviter.root !== friend.root) return count(n, 'group invite')

  const group = heldGroup(n, id)
  const before = group && headOfGroup(group)
  const record = newerOf(group?.changes ?? [], theirs)
  const newest = record.at(-1) ?? head
  if (group?.invite && before && changeHash(before) === changeHash(newest)) return
  if (!hasRoomFor(n, friend, id)) return count(n, 'group invite')
  const ask = askToJoin(n, friend, newest, group).id
  const invite = { by: friend.handle, device: from.device.id, at: n.sw.now(), ask }
  writeInvite(n, { id, record, before: group, invite })
  log(n, 'a friend asked this person into a group')
  reconcile(n)
  changed(n)
}

/** So many invites of one friend wait for an answer. */
const MOST_OF_ONE = 10

export function hasRoomFor(n: FeatureState, { handle }: Friend, id: string): boolean {
  const waiting = groupsOf(n).filter((group) => group.id !== id && group.invite?.by === handle)
  return waiting.length < MOST_OF_ONE
}

/** Only one of the person’s own friends asks them into a group. */
export function inviterOf(n: FeatureState, { own, vouched, friend }: Sender): Friend | undefined {
  return own || vouched ? undefined : pinnedOf(n).find(({ handle }) => handle === friend)
}

/** A record that this person knows from before is never cut short by an older copy. */
function newerOf(mine: readonly GroupChange[], theirs: readonly GroupChange[]) {
  const merged = mergeRecords(mine, theirs)
  return merged.kind === 'take' ? merged.record : mine
}

interface InviteToKeep {
  id: string
  record: readonly GroupChange[]
  before?: GroupFile
  invite: GroupInvite
}

export function writeInvite(n: FeatureState, { id, record, before, invite }: InviteToKeep) {
  writeGroup(n, { id, changes: [...record], since: before?.since ?? n.sw.now(), invite })
}

/** The person is asked once, however often the invite comes. */
export function askToJoin(
  n: FeatureState,
  friend: Friend,
  head: GroupChange,
  group?: GroupFile,
): Ask {
  const ask = group?.invite && n.e.asks.get(group.invite.ask)
  if (ask?.state === 'waiting') return ask

  const { name, seq, members } = head
  const who = friend.name ?? `@${friend.handle}`
  const others = members.filter(({ handle }) => handle !== friend.handle)
  const people = [who, ...others.map(({ handle }) => `@${handle}`)].join(', ')
  const whose = name ? `${name}’s` : 'its'
  return n.e.asks.add({
    app: 'tessary',
    title: name ? `${who} asks you into ${name}` : `${who} asks you into a group`,
    sub: `A private tessary of ${people} and you.`,
    why: `Join takes ${whose} record of changes, v${seq} signed by ${who}, its admin, and tells ${who}’s computer, which signs you in. The others’ keys come with it, vouched by the admin who added them: never your own pin. Nothing of yours goes to it until you join.`,
    answers: [
      { value: 'join', label: name ? `Join ${name}` : 'Join', kind: 'go' },
      { value: 'later', label: 'Not now', kind: 'quiet' },
    ],
  })
}
