import { isRecord } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { outsideFetch } from '#packages/os'
import { downloads } from '../state/downloads.ts'
import type { Post, PostRead } from '../types/post.ts'
import { postOf } from './post-of.ts'

/** Gives any post for embedding; it asks for a token, whatever that is. */
const EMBED = 'https://cdn.syndication.twimg.com/tweet-result'
const WAIT_MS = 15_000
const KEEP_MS = 10 * 60_000

const posts = perEngine(() => new Map<string, { post: Post; at: number }>())

/** A post of the last ten minutes, or fetched now. Rejects when X can’t be reached. */
export async function postById(id: string): Promise<PostRead> {
  const { e } = downloads()
  const all = posts()
  const now = e.store.now()
  for (const [other, { at }] of all) if (now - at >= KEEP_MS) all.delete(other)
  const cached = all.get(id)
  if (cached) return cached

  const read = await fetchPost(id, outsideFetch(e.fetch))
  if (read.post) all.set(id, { post: read.post, at: e.store.now() })
  return read
}

/** Has every post fetched anew. */
export function forgetPosts() {
  posts().clear()
}

async function fetchPost(id: string, fetch: typeof globalThis.fetch): Promise<PostRead> {
  const answer = await fetch(`${EMBED}?id=${id}&token=a`, {
    headers: { accept: 'application/json' },
    signal: AbortSignal.timeout(WAIT_MS),
  })
  const isJson = /json/i.test(answer.headers.get('content-type') ?? '')
  const json: unknown = isJson ? await answer.json().catch(() => undefined) : undefined
  if (!isJson) await answer.body?.cancel()
  if (!answer.ok) return { gone: `X answered ${answer.status}` }
  if (json === undefined) return { gone: 'X’s answer wasn’t JSON' }
  const post = postOf(json)
  if (post) return { post }
  const type = isRecord(json) ? json.__typename : undefined
  const isOther = typeof type === 'string' && type !== 'Tweet'
  return { gone: isOther ? `X answered ${type}` : 'X’s answer held no tweet' }
}
