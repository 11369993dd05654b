import type { FunctionContext } from '#packages/contracts'
import type { Post, PostMedia } from '../types/post.ts'
import { fetchTo } from './fetch-to.ts'

export interface SavedMedium extends PostMedia {
  path: string
  bytes: number
}

/** Saves what a post shows to "<start>-1.jpg" and so on, and gives those that X sent. */
export async function fetchMedia(
  { id, media }: Post,
  start: string,
  ctx: Pick<FunctionContext, 'run' | 'log'>,
  stopped: AbortSignal,
): Promise<SavedMedium[]> {
  if (media.length === 0) return []
  const what = whatOf(media)
  const step = ctx.run.step(`Saving ${what}`)
  const saved: SavedMedium[] = []
  for (const [at, medium] of media.entries()) {
    if (stopped.aborted) break
    const path = `${start}-${at + 1}.${medium.ext}`
    try {
      saved.push({ ...medium, path, bytes: await fetchTo(medium.url, path, medium.kind, stopped) })
    } catch (error) {
      ctx.log(`downloads: a ${medium.kind} of tweet ${id} couldn’t be fetched`, error)
    }
  }

  const { length } = media
  if (saved.length === 0) step.failed(`X didn’t send ${length === 1 ? 'it' : 'them'}.`)
  else if (saved.length === length) step.done(`Saved ${what}`)
  else step.done(`Saved ${saved.length} of ${length}; X didn’t send the rest`)
  return saved
}

function whatOf(media: PostMedia[]) {
  const [first] = media
  if (media.length === 1) return `its ${first?.kind}`
  const arePictures = media.every(({ kind }) => kind === 'picture')
  return `its ${media.length} ${arePictures ? 'pictures' : 'pictures and videos'}`
}
