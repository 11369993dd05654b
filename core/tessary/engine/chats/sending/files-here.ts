import type { MessageRecord } from '#packages/contracts/tessary-crypto.ts'
import { perState } from '../../per-state.ts'
import { fileKey } from '../../phones/take-part.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/** The folder of all messages’ files. */
export const FILES = 'files'

/** Messages whose files were all seen here; they go only with their message. */
const whole = perState(() => new Set<string>())

/** Whether all files of a message are on this device. */
export function isWhole(n: FeatureState, { id, files = [] }: MessageRecord): boolean {
  if (files.length === 0 || whole(n).has(id)) return true
  if (!files.every((_, index) => isHere(n, id, index))) return false
  whole(n).add(id)
  return true
}

export function isHere(n: FeatureState, message: string, index: number): boolean {
  return whole(n).has(message) || n.h.files.own().exists(fileKey(message, index))
}

/** The bytes of a message’s file; undefined when it isn’t whole here. */
export function bytesHere(n: FeatureState, message: string, index: number): Buffer | undefined {
  return n.h.files.own().readBytes(fileKey(message, index)) ?? undefined
}

export function removeFiles(n: FeatureState, message: string) {
  whole(n).delete(message)
  n.h.files.own().remove(`${FILES}/${message}`)
}
