import { refusalKind } from '../reading/problems.ts'
import type { FollowEvery, FollowRecord } from '../types/follow.ts'
import type { RefusalKind } from '../types/read.ts'
import type { Refused } from './refused.ts'

type Words = Refused['say']

/** How often it looks, within a sentence. */
export const EVERY_WORDS: Record<FollowEvery, string> = {
  hour: 'every hour',
  day: 'every day',
  week: 'every week',
}

/** What it keeps, within a sentence. */
export function keepWords({ as, quality }: Pick<FollowRecord, 'as' | 'quality'>): string {
  if (as === 'sound') return 'sound only'
  return quality && quality !== 'best' ? `video in ${quality}` : 'video'
}

/** Of a page that is one video. */
export const NOT_A_LIST: Words = {
  line: 'This page isn’t a list',
  fix: 'It’s one video: close this, paste it in the link box and save it with Download.',
}

/** Of a page that lists nothing; as a call’s error the line ends in a full stop. */
export const EMPTY: Words = {
  line: 'There’s nothing on this page yet',
  fix: 'Follow it once it has something on it.',
}

/** What a look says when the page, or something on it, can’t be had. */
export function lookWords(message: string, siteName: string): Words {
  const next = 'It looks again at the next check.'
  const words: Record<RefusalKind, Words> = {
    signin: {
      line: `${siteName} asked to sign in`,
      fix: `That needs a sign-in, which Downloads doesn’t do. ${next}`,
    },
    unsupported: {
      line: `Downloads can’t read lists from ${siteName}`,
      fix: 'If the same videos are on another site too, follow that page.',
    },
    gone: {
      line: 'The page isn’t there any more',
      fix: 'Check the link, or stop following it.',
    },
    other: { line: 'The page couldn’t be read this time', fix: next },
  }
  return words[refusalKind(message)]
}

/** What the dialog says of a page that can’t be followed. */
export function dialogWords(message: string, siteName: string): Words {
  const words: Record<RefusalKind, Words> = {
    signin: {
      line: 'This page needs a sign-in, which Downloads doesn’t do',
      fix: 'One video on it can still be saved: close this and paste that video’s link in the link box.',
    },
    unsupported: {
      line: `Downloads can’t read lists from ${siteName}`,
      fix: 'If the same videos are on another site too, paste that page’s link.',
    },
    gone: { line: 'This page isn’t there', fix: 'Check the link.' },
    other: {
      line: 'This page couldn’t be read',
      fix: 'Check the link, or paste it again in a moment.',
    },
  }
  return words[refusalKind(message)]
}
