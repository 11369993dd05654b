import { messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { inbox } from '../bound.ts'
import { source } from '../sources/source.ts'
import type { InboxItem } from '../types.ts'

interface Picture {
  bytes: Uint8Array
  type: string
}

/** The types that the window draws, each with the ending of its file. */
const ENDINGS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/gif': 'gif',
  'image/webp': 'webp',
}

const MOST_BYTES = 5_000_000

/** One that couldn’t be had is asked for again after a day. */
const AGAIN_MS = 24 * 60 * 60_000

const pictures = perEngine(() => ({
  /** When each that couldn’t be had was last asked for. */
  failed: new Map<string, number>(),
  fetching: new Map<string, Promise<Picture | undefined>>(),
}))

/** The small picture of what an item carries, at its position from 0. */
export async function carriedPicture(id: string, position: number): Promise<Picture | undefined> {
  const { e, items } = inbox()
  const item = items.get(id)
  const link = item?.attachments?.[position]?.thumb
  if (!item || !link) return undefined
  const key = `${id.replace(/[^\w.-]/g, '_')}-${position}`
  const { failed, fetching } = pictures()
  const cached = pictureInCache(key)
  if (cached || e.flow || e.store.now() - (failed.get(key) ?? -AGAIN_MS) < AGAIN_MS) return cached

  const started = fetching.get(key) ?? fetchPicture(item, link, key)
  fetching.set(key, started)
  try {
    return await started
  } finally {
    fetching.delete(key)
  }
}

function pictureInCache(key: string): Picture | undefined {
  const cache = inbox().files.cache('attachments')
  for (const [type, ending] of Object.entries(ENDINGS)) {
    const bytes = cache.readBytes(`${key}.${ending}`)
    if (bytes) return { bytes, type }
  }
  return undefined
}

async function fetchPicture({ id, service, account }: InboxItem, link: string, key: string) {
  const { closed, e, files } = inbox()
  const { failed } = pictures()
  try {
    const file = await source().file?.(service, account, link)
    const ending = file && Object.hasOwn(ENDINGS, file.type) ? ENDINGS[file.type] : undefined
    if (file && ending && file.bytes.length > 0 && file.bytes.length <= MOST_BYTES) {
      files.cache('attachments').writeBytes(`${key}.${ending}`, file.bytes)
      failed.delete(key)
      return file
    }
  } catch (error) {
    closed.throwIfAborted()
    e.log(`inbox: no picture for what ${id} carries`, messageOf(error))
  }
  failed.set(key, e.store.now())
  return undefined
}
