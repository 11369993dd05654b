import { notBuilt } from '../state/not-built.ts'
import type { PostMedia } from '../types/post.ts'

/** Streams an address into a file, which has its name only once it is whole; its bytes. */
export async function fetchTo(url: string, path: string, kind: PostMedia['kind']): Promise<number> {
  return notBuilt('fetchTo', url, path, kind)
}
