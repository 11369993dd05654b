import { present } from '#packages/contracts'
import type { Post } from '../types/post.ts'
import { POST_JSON, type PostWords } from './post-json.ts'
import { mediaOf } from './post-media.ts'
import { linksInPost, wordsInPost } from './post-words.ts'

/** The post in what X answers; nothing for what is none, or whose handle could be no file’s name. */
export function postOf(json: unknown): Post | undefined {
  const { data } = POST_JSON.safeParse(json)
  const posted = Date.parse(data?.created_at ?? '')
  if (!data || Number.isNaN(posted)) return undefined
  const quoted = data.quoted_tweet
  return present({
    ...writerOf(data),
    text: wordsInPost(data, quoted?.id_str),
    posted,
    links: linksInPost(data, quoted?.id_str),
    quoted: quoted && { ...writerOf(quoted), text: wordsInPost(quoted) },
    media: mediaOf(data),
  })
}

function writerOf({ id_str: id, user }: PostWords) {
  const handle = user.screen_name
  return { id, name: user.name || handle, handle, link: `https://x.com/${handle}/status/${id}` }
}
