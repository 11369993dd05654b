import { send } from '../../frames/send.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { OwedAnswer } from '../../types/friends.ts'
import { answersOwed } from './records.ts'

/** The pauses before an answer goes again to a device that is there and says nothing of it. */
const FIRST_MS = 2_000
const MOST_MS = 5 * 60_000

/** By the answer’s id: when it went last since the link is up, and how often. */
const went = perState(() => new Map<string, { at: number; times: number }>())

export function sendAnswer(n: FeatureState, { id, to, body }: OwedAnswer) {
  if (send(n, to, 'friend', { ...body, id }) === undefined) return
  went(n).set(id, { at: n.sw.wall(), times: (went(n).get(id)?.times ?? 0) + 1 })
}

/** The link is up: all that is owed goes again. */
export function answersUp(n: FeatureState) {
  went(n).clear()
  for (const answer of answersOwed(n)) sendAnswer(n, answer)
}

/** A device was heard: what it is owed goes again, unless that just went. */
export function answersHeard(n: FeatureState, device: string) {
  for (const answer of answersOwed(n)) {
    if (answer.to.id === device && isDue(n, answer)) sendAnswer(n, answer)
  }
}

/** What went to a device that was off is lost: it goes as soon as that one is heard. */
export function answersOff(n: FeatureState, device: string) {
  for (const { id, to } of answersOwed(n)) if (to.id === device) went(n).delete(id)
}

function isDue(n: FeatureState, { id }: OwedAnswer): boolean {
  const last = went(n).get(id)
  if (!last) return true
  return n.sw.wall() - last.at >= Math.min(FIRST_MS * 2 ** (last.times - 1), MOST_MS)
}
