import { createHash, randomBytes } from 'node:crypto'
import {
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { digest } from '../normal/digest.ts'
import { FILES } from './entries.ts'

/** Keeps the same content once, however often it comes; answers with its digest. */
export function keep(dir: string, content: string | Uint8Array): string {
  const name = digest(content)
  const file = join(dir, FILES, name)
  if (existsSync(file)) return name
  mkdirSync(join(dir, FILES), { recursive: true })
  try {
    writeFileSync(file, content)
  } catch (error) {
    // On a full disk a part of it would pass for the whole.
    rmSync(file, { force: true })
    throw error
  }
  return name
}

/** Keeps what comes in pieces, hashed on the way: models and videos don’t fit into memory. */
export function keepPieces(dir: string) {
  const hash = createHash('sha256')
  mkdirSync(join(dir, FILES), { recursive: true })
  // Named like all the others, so that what a crash leaves is cleared away with them.
  const draft = join(dir, FILES, digest(randomBytes(32)))
  const file = openSync(draft, 'wx')
  return {
    add(piece: Uint8Array) {
      hash.update(piece)
      writeFileSync(file, piece)
    },
    /** Answers the digest of all pieces. */
    end(): string {
      closeSync(file)
      const name = hash.digest('hex')
      renameSync(draft, join(dir, FILES, name))
      return name
    },
    drop() {
      closeSync(file)
      rmSync(draft)
    },
  }
}

/** Throws for a name that is no digest: recordings are handed round, and it might be a path. */
export function keptBytes(dir: string, name: string): Buffer {
  if (!/^[\da-f]{64}$/.test(name)) throw new Error(`No kept file is called ${name}.`)
  return readFileSync(join(dir, FILES, name))
}
