import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { open } from 'node:fs/promises'
import type { FetchLike } from '#packages/store/light.ts'
import type { FeedFile } from './types.ts'

/** A server that sends nothing for so long is given up. */
const QUIET_MS = 60_000

/**
 * Downloads a file of the feed piece by piece; answers whether it is the one that the feed names.
 * `progress` hears of 0 to 100.
 */
export async function getFile(
  fetch: FetchLike,
  address: string,
  target: string,
  file: FeedFile,
  progress: (percent: number) => void,
): Promise<boolean> {
  const giveUp = new AbortController()
  const quiet = setTimeout(() => giveUp.abort(new Error('nothing came for a minute')), QUIET_MS)
  const place = await open(target, 'w', 0o600)
  try {
    const { ok, status, body } = await fetch(address, { cache: 'no-store', signal: giveUp.signal })
    if (!ok || !body) throw new Error(`${file.url}: the download answered ${status}`)
    return await isFile(body, file, async (piece, bytes) => {
      quiet.refresh()
      await place.writeFile(piece)
      progress(file.size === 0 ? 100 : (bytes / file.size) * 100)
    })
  } finally {
    clearTimeout(quiet)
    giveUp.abort()
    await place.close()
  }
}

/** Whether a file that was downloaded is still what the feed names. */
export async function isStill(path: string, file: FeedFile): Promise<boolean> {
  return isFile(createReadStream(path), file).catch(() => false)
}

/** With one byte too many it stops there, which cancels a download. */
async function isFile(
  pieces: AsyncIterable<Uint8Array>,
  { size, sha512 }: FeedFile,
  take?: (piece: Uint8Array, bytes: number) => Promise<void>,
): Promise<boolean> {
  const hash = createHash('sha512')
  let bytes = 0
  for await (const piece of pieces) {
    bytes += piece.length
    if (bytes > size) return false
    hash.update(piece)
    await take?.(piece, bytes)
  }
  return bytes === size && hash.digest('base64') === sha512
}
