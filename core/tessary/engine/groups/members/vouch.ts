import { present } from '#packages/contracts'
import {
  type ChainLink,
  type GroupChange,
  type GroupMember,
  headOf,
  isEnded,
  lastListed,
} from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../../device/records.ts'
import { log } from '../../device/told.ts'
import { friendsOf, heldFriend, putFriend, writeFriends } from '../../friends/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import type { Clash } from '../../types/groups.ts'
import { headOfGroup } from '../records.ts'
import { groupsIn } from '../state.ts'
import { learnAll, learnt } from './chains.ts'

/** So many lists are read for one change: an admin could name any number of people. */
const MOST = 500

/** What became of a group’s members here. */
export interface Vouched {
  /** Members whose handle is held with other keys, or as an ended friend’s, by handle. */
  clash: Record<string, Clash> | undefined
  /** Who is held now and wasn’t before. */
  met: Friend[]
}

/**
 * Holds the lists of a group’s members on the word of the admin who added them, so that messages can
 * be sealed to them. The person’s own friends stay what they are, also those whose friendship ended.
 */
export async function vouch(n: FeatureState, record: readonly GroupChange[]): Promise<Vouched> {
  const me = personOf(n)?.handle
  const members = record.at(-1)?.members.filter(({ handle }) => handle !== me) ?? []
  const others = members.filter((member) => !isHeld(n, member)).slice(0, MOST)
  // Nobody else reads again what stands beside a record.
  await learnAll(n, others, { newest: true })

  const clashes: [string, Clash][] = []
  const met: Friend[] = []
  for (const member of members) {
    if (isHeld(n, member)) continue
    const { handle, root } = member
    const by = vouchedBy(record, handle)
    const links = learnt(n, member)
    const friend = heldFriend(n, handle)
    if (friend && (friend.state !== 'ended' || friend.vouched === undefined)) {
      clashes.push([handle, present({ root, by, head: links && headOf(links) })])
    } else if (links) {
      met.push(holdMember(n, member, by, links))
    } else {
      log(n, 'a group member’s list couldn’t be read: nothing is sealed to them yet')
    }
  }
  return { clash: clashes.length > 0 ? Object.fromEntries(clashes) : undefined, met }
}

/** Lets go of members that no group of the person’s has any more. */
export function tidyVouched(n: FeatureState) {
  const members = groupsIn(n).flatMap((group) => headOfGroup(group)?.members ?? [])
  const needed = new Set(members.map(({ handle, root }) => `${handle} ${root}`))
  const friends = friendsOf(n)
  const staying = friends.filter(
    ({ vouched, handle, root }) => vouched === undefined || needed.has(`${handle} ${root}`),
  )
  if (staying.length < friends.length) writeFriends(n, staying)
}

/** Whoever left the Tessary is held too: their place in the record says nothing of it. */
function isHeld(n: FeatureState, { handle, root }: GroupMember): boolean {
  const friend = heldFriend(n, handle)
  return friend?.root === root && (friend.state !== 'ended' || friend.ended === 'left')
}

function holdMember(
  n: FeatureState,
  { handle, root }: GroupMember,
  by: string,
  links: readonly ChainLink[],
): Friend {
  const at = n.sw.now()
  const head = (lastListed(links) ?? links[0]) as ChainLink
  const member = { handle, root, head, how: 'group' as const, since: at, vouched: by }
  const friend: Friend = isEnded(links)
    ? { ...member, state: 'ended', ended: 'left', left: { at, link: headOf(links), gone: true } }
    : { ...member, state: 'pinned' }
  putFriend(n, friend)
  log(
    n,
    friend.left
      ? 'a group member left the Tessary: their chain ended'
      : 'a group member’s list is held, vouched by the admin who added them',
  )
  return friend
}

/** The admin who added them last; the maker added themself. */
function vouchedBy(record: readonly GroupChange[], handle: string): string {
  const addition = record.findLast(
    ({ kind, who }) => who === handle && (kind === 'add' || kind === 'make'),
  )
  return addition?.by.handle ?? handle
}
