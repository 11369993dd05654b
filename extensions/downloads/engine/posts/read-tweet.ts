import { notBuilt } from '../state/not-built.ts'
import type { OtherRead, TweetRead } from '../types/read.ts'

/** What the link of a post holds. Rejects when X can’t be reached. */
export async function readTweet(
  link: string,
  id: string,
): Promise<TweetRead | (OtherRead & { state: 'gone' })> {
  return notBuilt('readTweet', link, id)
}
