import { present } from '#packages/contracts'
import { namePicture, pictureOf } from '../pictures/site-pictures.ts'
import { savedFile, savesOf } from '../records/find.ts'
import { downloads } from '../state/downloads.ts'
import type { OtherRead, TweetRead } from '../types/read.ts'
import { postById } from './post-by-id.ts'
import { stillOf, tweetKey, tweetShown } from './post-facts.ts'

/** What the link of a post holds. Rejects when X can’t be reached. */
export async function readTweet(
  link: string,
  id: string,
): Promise<TweetRead | (OtherRead & { state: 'gone' })> {
  const place = { link, site: 'x', siteName: 'X' }
  const { post, gone } = await postById(id)
  if (!post) {
    downloads().e.log(`downloads: X didn’t give tweet ${id}`, gone)
    return { state: 'gone', ...place }
  }
  const still = stillOf(post)
  const picture = still && pictureOf(tweetKey(post.id))
  if (still && picture) namePicture(picture, [still])
  const earlier = savesOf(tweetKey(post.id)).find(savedFile)
  const saved = earlier && { id: earlier.id, at: earlier.at }
  return present({ state: 'tweet', ...place, tweet: tweetShown(post), picture, saved })
}
