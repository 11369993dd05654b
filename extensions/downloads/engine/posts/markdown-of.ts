import { notBuilt } from '../state/not-built.ts'
import type { Post } from '../types/post.ts'

/** The post as a Markdown file beside its pictures and videos. */
export function markdownOf(post: Post, fileNames: string[]): string {
  return notBuilt('markdownOf', post, fileNames)
}
