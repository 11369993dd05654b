import { line } from '#packages/contracts'
import type { Post, TweetShown } from '../types/post.ts'

const LONGEST_TITLE = 80

/** By which earlier saves of a post are found. */
export function tweetKey(id: string): string {
  return `tweet ${id}`
}

/** The first line of its words. */
export function tweetTitle({ text, name }: Post): string {
  return line(text.split('\n', 1)[0], LONGEST_TITLE) || `Tweet by ${name}`
}

export function tweetShown({ name, handle, text, posted, media }: Post): TweetShown {
  const pictures = media.filter(({ kind }) => kind === 'picture').length
  return { name, handle, text, posted, pictures, videos: media.length - pictures }
}

/** The address of its first picture, or of a video’s still. */
export function stillOf({ media }: Post): string | undefined {
  return media.map(({ kind, url, poster }) => (kind === 'picture' ? url : poster)).find(Boolean)
}
