import type { Frame } from '#packages/contracts'
import { type ChainDevice, canSealTo, linkHash } from '#packages/contracts/tessary-crypto.ts'
import { routeFrame } from '../../frames/route-frame.ts'
import { count } from '../../frames/send.ts'
import { sessionsOf } from '../../frames/sessions.ts'
import { startedFrame } from '../../frames/started.ts'
import { heldMember } from '../../groups/members/held-member.ts'
import { readAgainFor } from '../../list/read-again.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { fromOwed, owedDevice } from '../answers/got.ts'
import { knockAnswer, knockOfDevice } from '../knocks/knock-answer.ts'
import { knockFrame } from '../knocks/knock-frame.ts'
import { linkFrame } from '../opening/link-frame.ts'
import { friendsOf, heldOf } from '../records.ts'
import { friendsHold, mayLook } from '../upkeep/refresh.ts'
import { fromEnded } from './ended-in.ts'
import { fromFriend } from './from-friend.ts'

/**
 * Takes a frame of somebody else’s device: the first to know the sender has it. `again` marks one
 * that is looked at a second time.
 */
export async function friendFrame(n: FeatureState, frame: Frame, again: boolean) {
  if (frame.kind === 'link') return linkFrame(n, frame)
  if (frame.kind === 'knock') return knockFrame(n, frame)

  const isSender = (device: ChainDevice) => device.id === frame.from && canSealTo(device.kind)
  const sentBy = ({ head }: Friend) => head.devices.some(isSender)
  const friend = ownerOf(heldOf(n).filter(sentBy), frame)
  if (friend) return fromFriend(n, friend, frame)

  const clash = n.on.clashOfDevice(frame.from)
  if (clash) {
    const { handle, root, head, by } = clash
    const member = { handle, root, head, how: 'group', since: 0, state: 'pinned', vouched: by }
    return fromFriend(n, heldMember(n, clash) ?? (member as Friend), frame, true)
  }
  const knock = knockOfDevice(n, frame.from)
  if (knock) return knockAnswer(n, knock, frame)
  const owed = owedDevice(n, frame.from)
  if (owed) return fromOwed(n, owed, frame)
  const ended = friendsOf(n).find((other) => other.state === 'ended' && sentBy(other))
  if (ended) return fromEnded(n, ended, frame)
  const started = sessionsOf(n).talking(frame.from)
  if (started && frame.kind === 'handshake') return startedFrame(n, started.device, frame)

  const { head } = frame
  const looks = !again && head && mayLook(n)
  if (looks && (await readAgainFor(n, head, () => friendsHold(n, head)))) {
    return routeFrame(n, frame, true)
  }
  count(n, 'untrusted')
}

/**
 * Whose device sent a frame, of those who list it. Anybody can write somebody else’s device on their
 * list, but the device itself names its own person’s.
 */
function ownerOf(listing: readonly Friend[], { head }: Frame): Friend | undefined {
  if (listing.length < 2) return listing[0]
  return listing.find((friend) => linkHash(friend.head) === head)
}
