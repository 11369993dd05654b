import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { SaveTweetAnswer } from '../types/calls.ts'

/** Saves a post’s words, pictures and videos. A second save of one post at once joins the first. */
export async function saveTweet(
  input: { link: string },
  ctx: FunctionContext,
): Promise<SaveTweetAnswer> {
  return notBuilt('saveTweet', input, ctx)
}
