import { notBuilt } from '../state/not-built.ts'
import type { FollowEvery, FollowRecord } from '../types/follow.ts'

/** How often it looks, within a sentence. */
export const EVERY_WORDS: Record<FollowEvery, string> = {
  hour: 'every hour',
  day: 'every day',
  week: 'every week',
}

/** What it keeps, within a sentence. */
export function keepWords(follow: Pick<FollowRecord, 'as' | 'quality'>): string {
  return notBuilt('keepWords', follow)
}
