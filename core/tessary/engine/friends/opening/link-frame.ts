import { type Frame, nameOf, present } from '#packages/contracts'
import { canSealTo, checkFriendProof } from '#packages/contracts/tessary-crypto.ts'
import { log } from '../../device/told.ts'
import { count } from '../../frames/send.ts'
import { follows } from '../../list/checked-head.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Acceptance, Friend, Invite } from '../../types/friends.ts'
import { oweAnswer } from '../answers/owe.ts'
import { closeNewcomers, isOfFormer, tellOfNewcomer } from '../former.ts'
import { fromStranger, type Stranger } from '../frames/from-stranger.ts'
import { picOf } from '../friend-check.ts'
import { giveInvite } from '../invites/give.ts'
import { pendingOf } from '../invites/pending.ts'
import { invitesOf, putInvite } from '../invites/records.ts'
import { meOf } from '../me.ts'
import { heldFriend, putFriend } from '../records.ts'
import { meAs } from '../root-for.ts'
import { nowFriends } from '../upkeep/now-friends.ts'
import { refreshOne } from '../upkeep/refresh.ts'
import { intoInvitedGroup } from './invited-group.ts'
import { landingFor } from './landing.ts'
import { alike } from './read-person.ts'

/** Somebody accepted an invite of this person’s. */
export async function linkFrame(n: FeatureState, frame: Frame) {
  const opener = await fromStranger(n, frame, ({ kind }) => canSealTo(kind))
  if (!opener) return
  const { handle, root, device, body } = opener
  const invite = invitesOf(n).find(({ id }) => id === body.link) ?? pendingOf(n).get(`${body.link}`)
  const current = ownFriend(n, handle)
  // A handle can go to somebody else: only the pinned key is the friend.
  const isOther = current && (current.root !== root || !follows(opener.links, current.head))
  // Then the friend left, and that wasn’t heard yet.
  if (isOther) refreshOne(n, handle)
  if (!invite || isOther) return count(n, 'link')

  const earlier = invite.by.find((by) => by.handle === handle && (by.root ?? root) === root)
  if (earlier?.gone && !current) {
    oweAnswer(n, device, { said: earlier.gone })
    log(n, 'an invite was accepted again by someone whose pin was taken back: answered so')
    return
  }
  if (!earlier && invite.state !== 'open') {
    oweAnswer(n, device, { said: 'cancelled' })
    log(n, 'a cancelled invite was opened: answered so')
    return
  }
  if (!isProven(n, invite, opener, earlier?.root ?? current?.root)) return count(n, 'proof')
  if (isOfFormer(n, opener)) return tellOfNewcomer(n, opener)

  pinOpener(n, invite, opener, earlier)
  closeNewcomers(n, root)
  const group = await intoInvitedGroup(n, invite.id, handle)
  const me = await meOf(n)
  n.closed.throwIfAborted()
  // The person may have taken them out again meanwhile.
  const friend = ownFriend(n, handle)
  if (friend?.root !== root) return
  oweAnswer(n, device, { said: 'pinned', ...me, ...present({ group }) })
  nowFriends(n, friend)
}

/** The record of a friend of the person’s own that hasn’t ended. */
function ownFriend(n: FeatureState, handle: string): Friend | undefined {
  const friend = heldFriend(n, handle)
  return friend?.vouched === undefined && friend?.state !== 'ended' ? friend : undefined
}

/** A cancelled invite has no secret: only who accepted it before, by the same key, is taken. */
function isProven(n: FeatureState, invite: Invite, opener: Stranger, known?: string): boolean {
  const me = meAs(n)
  if (!me) return false
  if (!invite.secret) return known === opener.root
  const fields = {
    maker: me.handle,
    makerRoot: me.root,
    opener: opener.handle,
    openerRoot: opener.root,
  }
  return checkFriendProof(invite.secret, fields, opener.body.proof)
}

/** Writes them into the invite, and pins their list. */
function pinOpener(
  n: FeatureState,
  { id, made }: Invite,
  { handle, root, head, body }: Stranger,
  earlier?: Acceptance,
) {
  if (pendingOf(n).has(id)) giveInvite(n, id)
  const invite = invitesOf(n).find((given) => given.id === id)
  if (!invite) return
  const plot = landingFor(n, invite, handle)
  const at = n.sw.now()
  if (!earlier) putInvite(n, { ...invite, by: [...invite.by, { handle, root, at }] })

  const current = ownFriend(n, handle)
  const profile = present({ name: nameOf(body.name), pic: picOf(body.pic) })
  const { out: _, ...before } = current ?? {
    handle,
    root,
    how: 'made' as const,
    since: earlier?.at ?? at,
    link: { id, made },
    out: undefined,
  }
  putFriend(n, { ...before, head, state: 'pinned', plot, ...profile, ...alike(n, handle) })
  if (!current) log(n, 'someone accepted an invite: their list is pinned')
}
