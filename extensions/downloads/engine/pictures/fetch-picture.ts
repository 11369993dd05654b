import { messageOf } from '#packages/contracts'
import { outsideFetch, readBytes } from '#packages/os'
import { inOwnNetwork } from '../program/own-network.ts'
import { downloads } from '../state/downloads.ts'
import { asJpeg, type KeptPicture } from './as-jpeg.ts'

const WAIT_MS = 10_000
const MOST_BYTES = 20_000_000

/**
 * Nothing for what is no picture or lies in this computer’s own network. Rejects when it can’t be
 * fetched, is too large, or leads into that network.
 */
export async function fetchOne(url: string): Promise<KeptPicture | undefined> {
  if (await inOwnNetwork(url)) return undefined
  const answer = await outsideFetch(downloads().e.fetch)(url, {
    signal: AbortSignal.timeout(WAIT_MS),
  })
  const type = (answer.headers.get('content-type') ?? '').toLowerCase()
  if (!answer.ok || !type.startsWith('image/')) {
    await answer.body?.cancel()
    return undefined
  }
  const bytes = await readBytes(answer, MOST_BYTES)
  return bytes.length > 0 ? asJpeg(bytes).catch(() => undefined) : undefined
}

/** The first of the addresses that gives a picture. Never rejects. */
export async function firstOf(urls: string[]): Promise<KeptPicture | undefined> {
  for (const url of urls) {
    try {
      const picture = await fetchOne(url)
      if (picture) return picture
    } catch (error) {
      const host = URL.parse(url)?.host
      const why = messageOf(error)
      downloads().e.log(`downloads: the picture at ${host} couldn’t be fetched: ${why}`)
    }
  }
  return undefined
}
