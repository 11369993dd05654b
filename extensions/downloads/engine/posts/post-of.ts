import { notBuilt } from '../state/not-built.ts'
import type { Post } from '../types/post.ts'

/** The post in what X answers; nothing for what is none, or whose handle could be no file’s name. */
export function postOf(json: unknown): Post | undefined {
  return notBuilt('postOf', json)
}
