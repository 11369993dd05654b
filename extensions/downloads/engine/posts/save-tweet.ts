import { type FunctionContext, messageOf, present, TessaryError } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { linkOf } from '../reading/link.ts'
import { savedFile, savesOf } from '../records/find.ts'
import type { SaveTweetAnswer } from '../types/calls.ts'
import type { Post } from '../types/post.ts'
import { postById } from './post-by-id.ts'
import { tweetKey } from './post-facts.ts'
import { postIdIn } from './post-link.ts'
import { savePost } from './save-post.ts'
import { GONE } from './words.ts'

/** The saves under way, by post. */
const saves = perEngine(() => new Map<string, Promise<SaveTweetAnswer>>())

/** Saves a post’s words, pictures and videos. A second save of one post at once joins the first. */
export async function saveTweet(
  input: { link: string },
  ctx: FunctionContext,
): Promise<SaveTweetAnswer> {
  const link = await linkOf(input.link, ctx.caller)
  const step = ctx.run.step('Reading the tweet')
  const post = await readPost(await postIdIn(link, step, ctx.caller), step)
  step.done(`Read the tweet by @${post.handle}`)

  const all = saves()
  // Both would write the same files. One that failed or was stopped leaves it to the next.
  while (all.has(post.id)) await all.get(post.id)?.catch(() => {})
  const earlier = savesOf(tweetKey(post.id)).find(savedFile)
  if (earlier) return { row: earlier, already: true }
  const save = savePost(post, ctx).finally(() => all.delete(post.id))
  all.set(post.id, save)
  return present(await save)
}

async function readPost(
  id: string,
  step: ReturnType<FunctionContext['run']['step']>,
): Promise<Post> {
  const read = await postById(id).catch((error: unknown) => {
    const line = 'X couldn’t be reached.'
    const detail = messageOf(error)
    step.failed(line, { detail })
    throw new TessaryError(line, { detail, fix: 'Check the connection, then paste it again.' })
  })
  if (read.post) return read.post
  step.failed(GONE.line, { detail: read.gone })
  throw new TessaryError(GONE.line, { fix: GONE.fix, detail: read.gone, status: 404 })
}
