import { createHash } from 'node:crypto'
import { messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { downloads } from '../state/downloads.ts'
import { WIDE } from './as-jpeg.ts'
import { firstOf } from './fetch-picture.ts'

const ID = /^[0-9a-f]{24}$/

/** Pictures of another width are made anew. */
const ENDING = `-${WIDE}.jpg`

const sitePictures = perEngine(() => {
  const files = downloads().cache.at('pictures')
  for (const { name, dir } of files.list()) {
    if (!dir && !name.endsWith(ENDING)) files.remove(name)
  }
  return {
    files,
    /** By id. */
    urls: new Map<string, string[]>(),
    fetching: new Map<string, Promise<Uint8Array | undefined>>(),
  }
})

/** The door’s path of the picture of a download’s or post’s key: "/downloads/picture/<id>". */
export function pictureOf(key: string): string {
  return `/downloads/picture/${createHash('sha256').update(key).digest('hex').slice(0, 24)}`
}

/** Tells where the picture at a `pictureOf` is to be had, best first. It is fetched when it is shown. */
export function namePicture(path: string, urls: string[]) {
  if (urls.length > 0) sitePictures().urls.set(path.split('/').at(-1) ?? '', urls)
}

/** A JPEG, from the cache or fetched now. */
export async function sitePicture(id: string): Promise<Uint8Array | undefined> {
  if (!ID.test(id)) return undefined
  const { files, fetching } = sitePictures()
  const cached = files.readBytes(id + ENDING)
  if (cached) return cached
  const picture = fetching.get(id) ?? fetchPicture(id).finally(() => fetching.delete(id))
  fetching.set(id, picture)
  return picture
}

async function fetchPicture(id: string) {
  const { files, urls } = sitePictures()
  const picture = await firstOf(urls.get(id) ?? [])
  const { e, closed } = downloads()
  try {
    if (picture && !closed.aborted) files.writeBytes(id + ENDING, picture.bytes)
  } catch (error) {
    // It can be shown all the same.
    e.log('downloads: a picture couldn’t be put by', messageOf(error))
  }
  return picture?.bytes
}
