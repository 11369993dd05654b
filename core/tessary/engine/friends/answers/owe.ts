import { type DevicePublic, makeMessageNonce } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { FriendBody } from '../../types/friends.ts'
import { answersOwed, dropAnswers, isEnd, writeAnswers } from './records.ts'
import { sendAnswer } from './send.ts'

/**
 * Owes an answer to one device: it goes now, and again until that device says that it came. It
 * takes the place of an earlier one of the same word.
 */
export function oweAnswer(n: FeatureState, to: DevicePublic, body: FriendBody) {
  const isPast = ({ said }: FriendBody) =>
    said === body.said || (isEnd(body) && (said === 'pinned' || said === 'compare'))
  const others = answersOwed(n).filter((owed) => owed.to.id !== to.id || !isPast(owed.body))

  const { id, signPub, sealPub } = to
  const at = n.sw.now()
  const answer = { id: makeMessageNonce(), to: { id, signPub, sealPub }, body, at }
  writeAnswers(n, [...others, answer])
  sendAnswer(n, answer)
}

export function oweAll(n: FeatureState, devices: readonly DevicePublic[], body: FriendBody) {
  for (const device of devices) oweAnswer(n, device, body)
}

/** Lets go of what is owed to devices that are gone. */
export function letGoAnswers(n: FeatureState, devices: readonly string[]) {
  dropAnswers(n, ({ to }) => devices.includes(to.id))
}
