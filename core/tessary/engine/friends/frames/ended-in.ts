import { type Frame, isRecord } from '#packages/contracts'
import { type ChainDevice, type ChainLink, verifyLink } from '#packages/contracts/tessary-crypto.ts'
import { heardFrom } from '../../frames/heard.ts'
import { count } from '../../frames/send.ts'
import { takeFrame } from '../../frames/take-frame.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { ackAnswer, gotAnswer } from '../answers/got.ts'
import { fresh } from '../upkeep/fresh.ts'
import { leftNow } from '../upkeep/left.ts'
import { takeFriendBody } from './take-friend-body.ts'

/** A friend’s device says that their handle ended, with the signed link that ends their list. */
export async function endedIn(n: FeatureState, friend: Friend, body: unknown) {
  const { handle, root, head } = friend
  const link = isRecord(body) && body.ended === true ? body.link : undefined
  if (!isRecord(link) || link.ended !== true || link.handle !== handle) return count(n, 'ended')
  const end = link as unknown as ChainLink
  if (verifyLink(end, head).ok) return leftNow(n, handle, root, head, end)

  const read = await fresh(n, handle, root, head)
  if (read && 'left' in read) return leftNow(n, handle, root, read.left, read.link)
  const follows = read && 'head' in read && verifyLink(end, read.head).ok
  if (follows) leftNow(n, handle, root, read.head, end)
  else count(n, 'ended')
}

/** A frame of somebody whose friendship is over: nothing is taken, but that things came. */
export function fromEnded(n: FeatureState, friend: Friend, frame: Frame) {
  const device = friend.head.devices.find(({ id }) => id === frame.from)
  if (!device || (frame.kind !== 'friend' && frame.kind !== 'handshake')) {
    return count(n, 'untrusted')
  }
  const body = takeFrame(n, device, frame)
  if (body === undefined) return
  heardFrom(n, device.id)
  if (frame.kind !== 'handshake' && !gotAnswer(n, device.id, body)) {
    takeAfterEnd(n, friend, device, body)
  }
}

/** What a device still says of a friendship that is over here. */
export function takeAfterEnd(n: FeatureState, friend: Friend, device: ChainDevice, body: unknown) {
  // Their earlier end crossed this person’s yes to a new invite, which they took.
  if (friend.out && isRecord(body) && body.said === 'pinned')
    return takeFriendBody(n, friend, device, body)
  if (!ackAnswer(n, device, body)) count(n, 'untrusted')
}
