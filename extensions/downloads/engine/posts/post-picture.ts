import { readFile } from 'node:fs/promises'
import { outsideFetch, readBytes } from '#packages/os'
import { asJpeg } from '../pictures/as-jpeg.ts'
import { downloads } from '../state/downloads.ts'
import type { Post } from '../types/post.ts'
import type { SavedMedium } from './fetch-media.ts'

const WAIT_MS = 15_000
const MOST_BYTES = 8_000_000

/** Makes a saved post’s picture of the first that it shows; the path, or nothing. Never rejects. */
export async function postPicture(
  { id }: Post,
  [first]: SavedMedium[],
  key: string,
): Promise<string | undefined> {
  const { e, files } = downloads()
  try {
    const bytes =
      first?.kind === 'video' ? await stillAt(first.poster) : first && (await readFile(first.path))
    return bytes && files.writeBytes(key, (await asJpeg(bytes)).bytes)
  } catch (error) {
    e.log(`downloads: no picture for tweet ${id}`, error)
    return undefined
  }
}

async function stillAt(url: string | undefined) {
  if (!url) return undefined
  const signal = AbortSignal.timeout(WAIT_MS)
  const answer = await outsideFetch(downloads().e.fetch)(url, { signal })
  if (answer.ok && /^image\//i.test(answer.headers.get('content-type') ?? '')) {
    return readBytes(answer, MOST_BYTES)
  }
  await answer.body?.cancel()
  return undefined
}
