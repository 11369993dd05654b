import { notBuilt } from '../state/not-built.ts'
import type { FollowRecord } from '../types/follow.ts'

/** What the window’s word for what a follow keeps means: "sound", "video" or a quality. */
export function keepOf(word: unknown): Pick<FollowRecord, 'as' | 'quality'> {
  return notBuilt('keepOf', word)
}
