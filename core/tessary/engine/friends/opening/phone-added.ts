import { isGroupId, isHandle, isRecord, nameOf, present } from '#packages/contracts'
import { type ChainLink, headOf, isEnded, linkHash } from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../../device/records.ts'
import { changed, log } from '../../device/told.ts'
import { count } from '../../frames/send.ts'
import { reconcile } from '../../link/reconcile.ts'
import { follows } from '../../list/checked-head.ts'
import { readList } from '../../list/read-list.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { computersOn } from '../devices.ts'
import { isOfFormer } from '../former.ts'
import { picOf } from '../friend-check.ts'
import { heldFriend, putFriend } from '../records.ts'
import { nowFriends } from '../upkeep/now-friends.ts'
import { alike } from './read-person.ts'

/** What a device of the person’s says of a friend that it added. */
interface Added {
  handle: string
  root: string
  /** The hash of a link on their list. */
  head: string
  answer?: 'pinned' | 'cancelled'
  said: Pick<Friend, 'name' | 'pic' | 'into'>
}

const LINES = {
  pinned: 'a friend your phone added is pinned here too',
  sent: 'your phone accepted a friend’s invite: pinned here, waiting for their Mac',
  ended: 'the invite your phone accepted was cancelled',
}

/** Takes a friend that another device of the person’s added. */
export async function addedBy(n: FeatureState, _from: Sender, body: unknown) {
  const added = addedIn(n, body)
  if (!added || !(await takeAdded(n, added))) count(n, 'added')
}

/** False when it can’t be so. */
async function takeAdded(n: FeatureState, added: Added): Promise<boolean> {
  const before = ownRecord(n, added)
  if ((before && before.root !== added.root) || isOfFormer(n, added)) return false
  if (before?.state === 'pinned') return freshen(n, before, added)
  if (before?.state === 'sent' && !added.answer) return true

  const { handle, root } = added
  const links = (await readList(n, handle, { root }))?.links
  // Another frame may have pinned them during the reading.
  const current = ownRecord(n, added)
  if (!links || !holdsHead(links, added) || (current && !follows(links, current.head))) return false
  if (current?.state === 'pinned') return freshen(n, current, added)
  pin(n, links, added, current)
  return true
}

function addedIn(n: FeatureState, body: unknown): Added | undefined {
  const me = personOf(n)?.handle
  if (!me || !isRecord(body)) return undefined
  const { handle, root, head, name, pic, group } = body
  if (!isHandle(handle) || handle === me) return undefined
  if (typeof root !== 'string' || typeof head !== 'string') return undefined
  const answer = answerSaid(body.answer)
  const into = answer === 'pinned' && isGroupId(group) ? group : undefined
  const profile = present({ name: nameOf(name), pic: picOf(pic), into })
  return { handle, root, head, said: profile, ...present({ answer }) }
}

function answerSaid(said: unknown): Added['answer'] {
  if (said === 'pinned') return 'pinned'
  return ['cancelled', 'used', 'revoked'].includes(String(said)) ? 'cancelled' : undefined
}

/** The record of a friend of one’s own. Who left is no longer the one that a handle means. */
function ownRecord(n: FeatureState, { handle, root }: Added): Friend | undefined {
  const friend = heldFriend(n, handle)
  if (!friend || friend.vouched !== undefined) return undefined
  return friend.state === 'ended' && friend.root !== root ? undefined : friend
}

function holdsHead(links: readonly ChainLink[], { head }: Added): boolean {
  return !isEnded(links) && links.some((link) => linkHash(link) === head)
}

/** A friend who is pinned here already may have said more of themself to the phone. */
function freshen(n: FeatureState, friend: Friend, { answer, said }: Added): true {
  if (answer !== 'pinned') return true
  const { name, pic, into } = { ...friend, ...said }
  if (name !== friend.name || pic !== friend.pic || into !== friend.into) {
    putFriend(n, { ...friend, ...said })
    changed(n)
  }
  askIntoGroup(n, friend, said.into)
  return true
}

function pin(n: FeatureState, links: readonly ChainLink[], added: Added, held?: Friend) {
  const { handle, root, answer, said } = added
  const head = headOf(links)
  if (!head) return
  const state = answer === 'pinned' ? 'pinned' : answer ? 'ended' : 'sent'
  // The phone’s own acceptance is the one that is answered: none goes out from here.
  const { out: _, ended: __, ...before } = held ?? { how: 'opened' as const, since: n.sw.now() }
  const friend: Friend = {
    ...before,
    handle,
    root,
    head,
    via: 'phone',
    state,
    ...present({ ended: state === 'ended' ? ('cancelled' as const) : undefined }),
    ...said,
    ...alike(n, handle),
  }
  putFriend(n, friend)
  askIntoGroup(n, friend, said.into)
  log(n, LINES[state])
  if (state === 'pinned') return nowFriends(n, friend)
  reconcile(n)
  changed(n)
}

function askIntoGroup(n: FeatureState, { head }: Friend, group?: string) {
  if (group) for (const device of computersOn(head)) n.on.askInto(group, device)
}
