import { QUALITIES } from '../reading/formats.ts'
import type { FollowRecord } from '../types/follow.ts'

/** What the window’s word for what a follow keeps means: "sound", "video" or a quality. */
export function keepOf(word: unknown): Pick<FollowRecord, 'as' | 'quality'> {
  if (word === 'sound') return { as: 'sound' }
  const quality = QUALITIES.find((each) => each === word)
  return { as: 'video', ...(quality && { quality }) }
}
