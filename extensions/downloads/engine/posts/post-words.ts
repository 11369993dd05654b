import { decodeHtml } from '#packages/contracts'
import { tweetIdOf } from '../reading/short-link.ts'
import type { PostWords } from './post-json.ts'

/** The words that a post shows, with its short links written out. */
export function wordsInPost(post: PostWords, quoted?: string): string {
  const [start, end] = post.display_text_range ?? []
  // The range counts whole characters, of which an emoji is one.
  let words = [...post.text].slice(start, end).join('')
  for (const link of post.entities.urls) {
    const target = leadsTo(link, quoted) ? '' : (link.expanded_url ?? link.url)
    words = words.replaceAll(link.url, () => target)
  }
  for (const { url } of [...post.entities.media, ...post.mediaDetails]) {
    if (url) words = words.replaceAll(url, '')
  }
  return decodeHtml(words)
    .replace(/[ \t]+(?=\r?\n)/g, '')
    .trim()
}

/** The links in a post, but for the one to the post that it quotes. */
export function linksInPost(post: PostWords, quoted?: string): string[] {
  return post.entities.urls.flatMap((link) =>
    leadsTo(link, quoted) ? [] : (link.expanded_url ?? []),
  )
}

function leadsTo({ expanded_url }: PostWords['entities']['urls'][number], quoted?: string) {
  return quoted !== undefined && tweetIdOf(expanded_url ?? '') === quoted
}
