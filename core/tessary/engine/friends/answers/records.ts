import { isRecord } from '#packages/contracts'
import { isDevicePublic } from '#packages/contracts/tessary-crypto.ts'
import { offNow } from '../../frames/heard.ts'
import { ownFile, removeFile } from '../../own-file.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { ENDING_WORDS, type FriendBody, type OwedAnswer } from '../../types/friends.ts'

const FILE = 'answers.json'

/** The answers that other people’s devices haven’t said they got, the oldest first. */
export function answersOwed(n: FeatureState): readonly OwedAnswer[] {
  return owedFile(n).read() ?? []
}

export function writeAnswers(n: FeatureState, owed: readonly OwedAnswer[]) {
  if (owed.length > 0) owedFile(n).write(owed)
  else removeFile(n, FILE)
}

/** Whoever is a friend again, or asks to be, must not hear late that it ended before. */
export function letGoEnds(n: FeatureState, devices: readonly { id: string }[]) {
  const ids = new Set(devices.map(({ id }) => id))
  const isLate = ({ to, body }: OwedAnswer) => ids.has(to.id) && isEnd(body)
  const waiting = new Set(
    answersOwed(n)
      .filter(isLate)
      .map(({ to }) => to.id),
  )
  dropAnswers(n, isLate)
  // It may also wait in their session, which sends again what didn’t arrive.
  for (const device of waiting) offNow(n, device)
}

export function isEnd({ said }: FriendBody): boolean {
  return ENDING_WORDS.some((word) => word === said)
}

/** Owes no longer what fits. */
export function dropAnswers(n: FeatureState, fits: (owed: OwedAnswer) => boolean) {
  const owed = answersOwed(n)
  const others = owed.filter((answer) => !fits(answer))
  if (others.length < owed.length) writeAnswers(n, others)
}

function owedFile(n: FeatureState) {
  return ownFile<readonly OwedAnswer[]>(n, FILE, (json) =>
    Array.isArray(json) ? json.filter(isOwedAnswer) : undefined,
  )
}

function isOwedAnswer(value: unknown): value is OwedAnswer {
  if (!isRecord(value) || typeof value.id !== 'string' || !isRecord(value.body)) return false
  return isRecord(value.to) && isDevicePublic(value.to as unknown as OwedAnswer['to'])
}
