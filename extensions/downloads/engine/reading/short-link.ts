import type { FetchLike } from '#packages/store'
import { notBuilt } from '../state/not-built.ts'

/** Whether it only leads to another link. */
export function isShort(link: string): boolean {
  return notBuilt('isShort', link)
}

/** Where a short link goes. Rejects when that can’t be learnt; give it an `outsideFetch`. */
export async function resolveShort(link: string, fetch: FetchLike): Promise<string> {
  return notBuilt('resolveShort', link, fetch)
}

/** The id of the post on X that a link leads to. */
export function tweetIdOf(link: string): string | undefined {
  return notBuilt('tweetIdOf', link)
}
