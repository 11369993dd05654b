import { isGroupId, isRecord, nameOf, present } from '#packages/contracts'
import { type DevicePublic, memberOf } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../../background.ts'
import { changed, log } from '../../device/told.ts'
import { count } from '../../frames/send.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend, MemberAsk } from '../../types/friends.ts'
import { ackAnswer } from '../answers/got.ts'
import { picOf } from '../friend-check.ts'
import { heldFriend, putFriend } from '../records.ts'
import { oweMember, pinMember } from './pin-member.ts'
import { askedOf, waitingOn, writeWaiting } from './records.ts'
import { MEMBER_SAYS } from './says.ts'

interface AskBody extends Record<string, unknown> {
  said: 'ask' | 'yes'
}

/** Whether a member asks to be friends, or says yes. */
export function isMemberAsk(body: unknown): body is AskBody {
  return isRecord(body) && (body.said === 'ask' || body.said === 'yes')
}

/** Takes a member’s ask or yes; the member may be a friend of the person’s own by now. */
export function memberFrame(n: FeatureState, friend: Friend, device: DevicePublic, body: AskBody) {
  if (body.said === 'yes') yes(n, friend)
  else askAboutMember(n, friend, body)
  // Only once it is kept: until then it is sent again.
  ackAnswer(n, device, body)
}

function yes(n: FeatureState, friend: Friend) {
  if (!isAsked(n, friend)) return count(n, 'friend yes')
  pinMember(n, friend, 'a group’s member said yes: pinned as your own')
}

function askAboutMember(n: FeatureState, friend: Friend, body: AskBody) {
  const group = sharedGroup(n, body.group, friend)
  if (!group) return count(n, 'friend ask')
  const { handle, root, vouched } = friend
  const sayYes = () =>
    void background(n, 'saying yes to a group’s member', () =>
      oweMember(n, friend, 'yes', group.id),
    )
  if (vouched === undefined) return sayYes()
  if (isAsked(n, friend)) {
    pinMember(n, friend, 'two group members asked each other: friends')
    return sayYes()
  }
  if (waitingOn(n).some((entry) => entry.handle === handle && entry.root === root)) return

  const profile = present({ name: nameOf(body.name), pic: picOf(body.pic) })
  const current = { ...friend, ...profile }
  const isOwnRecord = heldFriend(n, handle)?.vouched !== undefined
  const isNews = current.name !== friend.name || current.pic !== friend.pic
  if (isOwnRecord && isNews) putFriend(n, current)
  const { name = `@${handle}`, pic } = current
  const { id } = n.e.asks.add({
    app: 'tessary',
    title: MEMBER_SAYS.title(name),
    sub: MEMBER_SAYS.sub(group.title),
    why: MEMBER_SAYS.line(group.title, vouched),
    face: { name, handle, ...present({ pic }) },
    answers: [
      { value: 'later', label: MEMBER_SAYS.no, kind: 'quiet' },
      { value: 'yes', label: MEMBER_SAYS.yes, kind: 'go' },
    ],
  })
  const others = waitingOn(n).filter((entry) => entry.handle !== handle)
  writeWaiting(n, [...others, { ask: id, handle, root, group: group.id, at: n.sw.now() }])
  log(n, 'a group’s member asked to be friends: it waits in Notifications')
  changed(n)
}

function isAsked(n: FeatureState, { handle, root }: Friend): boolean {
  return askedOf(n).some((asked: MemberAsk) => asked.handle === handle && asked.root === root)
}

/** A group that both this person and the friend are in. */
function sharedGroup(n: FeatureState, id: unknown, { handle, root }: Friend) {
  const group = isGroupId(id) ? n.on.groupIn(id) : undefined
  if (!group || !isGroupId(id) || memberOf(group.head, handle)?.root !== root) return undefined
  return { id, ...group }
}
