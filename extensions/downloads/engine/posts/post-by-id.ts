import { notBuilt } from '../state/not-built.ts'
import type { PostRead } from '../types/post.ts'

/** A post of the last ten minutes, or fetched now. Rejects when X can’t be reached. */
export async function postById(id: string): Promise<PostRead> {
  return notBuilt('postById', id)
}

/** Has every post fetched anew. */
export function forgetPosts() {}
