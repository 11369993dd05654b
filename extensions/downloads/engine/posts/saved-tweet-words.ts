import { count } from '#packages/contracts'
import type { SaveTweetAnswer } from '../types/calls.ts'

/** What came of a post, and where it is, in one line. */
export function savedTweetWords({ row, missed = 0, library }: SaveTweetAnswer): string {
  const { handle = '', pictures = 0, videos = 0 } = row.tweet ?? {}
  const media = [
    ...(pictures > 0 ? [count(pictures, 'picture')] : []),
    ...(videos > 0 ? [count(videos, 'video')] : []),
  ].join(' and ')
  const missing = missed > 0 ? ` (X didn’t send ${missed})` : ''
  const line = `Saved the tweet by @${handle}${media && `, with ${media}${missing}`}`
  if (library) return `${line}; ${library}`
  const came = pictures + videos - missed
  if (came <= 0) return line
  return `${line}; ${came === 1 ? 'it’s' : 'they’re'} in your Library too`
}
