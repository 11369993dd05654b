import { createPublicKey, verify } from 'node:crypto'
import { readBytes, readText } from '#packages/os'
import type { FetchLike } from '#packages/store/light.ts'
import { readFeedFiles } from './read-feed-files.ts'
import type { SignedFeed } from './types.ts'

const LONGEST_MS = 30_000
const MOST_BYTES = 1_000_000

/** What stands before the 32 bytes of an Ed25519 key: https://www.rfc-editor.org/rfc/rfc8410 */
const KEY_HEAD = Buffer.from('302a300506032b6570032100', 'hex')

/** The feed at an address; undefined when it doesn’t come or its signature doesn’t prove it. */
export async function checkedFeed(
  address: string,
  fetch: FetchLike,
  publicKey: string,
): Promise<SignedFeed | undefined> {
  try {
    const [feed, signature] = await Promise.all(
      [address, signatureOf(address)].map((part) => getPart(part, fetch)),
    )
    if (!feed?.ok || !signature?.ok) return undefined
    // The bytes as they came: only what is proven is read.
    const bytes = await readBytes(feed, MOST_BYTES)
    if (!feedChecksOut(bytes, await readText(signature, MOST_BYTES), publicKey)) return undefined
    return readFeedFiles(bytes.toString('utf8'))
  } catch {
    return undefined
  }
}

/** It lies beside the feed. */
function signatureOf(feed: string) {
  const address = new URL(feed)
  address.pathname += '.sig'
  return address.href
}

function getPart(address: string, fetch: FetchLike) {
  return fetch(address, { cache: 'no-store', signal: AbortSignal.timeout(LONGEST_MS) })
}

/** Whether the key’s owner signed these bytes. The signature is base64, the key hexadecimal. */
export function feedChecksOut(bytes: Uint8Array, signature: string, publicKey: string): boolean {
  const text = signature.trim()
  if (!/^[A-Za-z\d+/]+={0,2}$/.test(text) || !/^[\da-f]{64}$/i.test(publicKey)) return false
  const signed = Buffer.from(text, 'base64')
  if (signed.length !== 64) return false
  try {
    const key = Buffer.concat([KEY_HEAD, Buffer.from(publicKey, 'hex')])
    return verify(null, bytes, createPublicKey({ key, format: 'der', type: 'spki' }), signed)
  } catch {
    return false
  }
}
