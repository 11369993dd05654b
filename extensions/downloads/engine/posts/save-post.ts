import { mkdirSync, rmSync } from 'node:fs'
import { basename } from 'node:path'
import { type FunctionContext, messageOf, present } from '#packages/contracts'
import { lookOf } from '../records/look-of.ts'
import { monthOf, recordId } from '../records/places.ts'
import { changed, downloads } from '../state/downloads.ts'
import type { SaveTweetAnswer } from '../types/calls.ts'
import type { Post } from '../types/post.ts'
import type { DownloadRecord } from '../types/record.ts'
import { fetchMedia, type SavedMedium } from './fetch-media.ts'
import { markdownOf } from './markdown-of.ts'
import { tweetKey, tweetShown, tweetTitle } from './post-facts.ts'
import { postPicture } from './post-picture.ts'

/** Writes a post into Your work, hands its pictures and videos to the Library, and files its record. */
export async function savePost(post: Post, ctx: FunctionContext): Promise<SaveTweetAnswer> {
  const { e, rows, files, closed } = downloads()
  const now = ctx.now()
  const month = monthOf(now)
  const id = recordId('d', now)
  const base = `${post.handle}-${post.id}`
  const dir = files.path(month)
  mkdirSync(dir, { recursive: true })
  const stopped = AbortSignal.any([e.runs.signalOf(ctx.run.id), closed])

  const media = await fetchMedia(post, files.path(`${month}/${base}`), ctx, stopped)
  const picture = await postPicture(post, media, `${month}/${id}.jpg`)
  if (stopped.aborted) {
    for (const path of [...media.map((medium) => medium.path), picture ?? []].flat()) {
      rmSync(path, { force: true })
    }
    stopped.throwIfAborted()
  }
  const names = media.map(({ path }) => basename(path))
  const words = markdownOf(post, names)
  const file = files.writeBytes(`${month}/${base}.md`, words)
  const key = tweetKey(post.id)
  const record: DownloadRecord = present({
    id,
    key,
    link: post.link,
    site: 'x',
    siteName: 'X',
    title: tweetTitle(post),
    who: post.name,
    seconds: 0,
    kind: 'tweet',
    choice: 'tweet',
    bytes: media.reduce((sum, { bytes }) => sum + bytes, Buffer.byteLength(words)),
    look: lookOf(key),
    at: now,
    state: 'done',
    run: ctx.run.id,
    month,
    dir,
    base,
    files: [file, ...media.map(({ path }) => path)],
    subtitles: [],
    picture,
    tweet: tweetShown(post),
  })
  const library = media.length > 0 ? await mediaToLibrary(record, media, post, ctx) : undefined
  const isHeld = media.length > 0 && !library
  const row = rows.put({ ...record, ...(isHeld && { held: media.length }) })
  changed('downloads', id)
  return present({ row, missed: post.media.length - media.length || undefined, library })
}

/** Why the Library didn’t take them, if so. */
async function mediaToLibrary(
  { id, picture, title }: DownloadRecord,
  media: SavedMedium[],
  { handle, link }: Post,
  ctx: FunctionContext,
): Promise<string | undefined> {
  const items = media.map(({ path, kind, seconds }, at) =>
    present({
      path,
      id: `${id}-${at + 1}`,
      title: `@${handle}: ${title}${media.length > 1 ? ` (${at + 1})` : ''}`,
      site: 'x',
      link,
      seconds,
      picture: kind === 'video' ? picture : undefined,
    }),
  )
  const input = { files: items, source: 'downloaded', label: 'Downloaded from X' }
  const card = await ctx.call('studio.add', input).catch((error: unknown) => {
    return { state: 'failed', summary: messageOf(error), made: [] }
  })
  if (card.state === 'failed') {
    ctx.log('downloads: the Library didn’t take the tweet’s pictures in', card.summary)
    return 'the Library couldn’t take its pictures in; they are in Your work › Downloads'
  }
  for (const thing of card.made) ctx.run.made(thing)
  return undefined
}
