import { createPrivateKey, createPublicKey, type KeyObject, sign } from 'node:crypto'
import { appendFileSync, globSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export interface FeedKey {
  secret: KeyObject
  /** Its public half, as the shell has it. */
  publicHex: string
}

/** The key that feeds are signed with, from a PEM file; none when no file is named. */
export function readFeedKey(file?: string): FeedKey | undefined {
  if (!file) return undefined
  const secret = createPrivateKey(readFileSync(file))
  if (secret.asymmetricKeyType !== 'ed25519') throw new Error(`${file} holds no Ed25519 key`)
  const { x = '' } = createPublicKey(secret).export({ format: 'jwk' })
  return { secret, publicHex: Buffer.from(x, 'base64url').toString('hex') }
}

/** Writes the signature of each feed beside it: to be uploaded together. */
export function signFeeds(folder: string, { secret }: FeedKey, isSigned: boolean): void {
  for (const name of globSync('latest*.yml', { cwd: folder })) {
    const feed = join(folder, name)
    // Whether the app itself is signed, which Settings tells.
    if (isSigned) appendFileSync(feed, 'signed: true\n')
    writeFileSync(`${feed}.sig`, sign(null, readFileSync(feed), secret).toString('base64'))
  }
}
