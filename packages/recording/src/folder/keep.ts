import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { digest } from '../normal/digest.ts'
import { FILES } from './entries.ts'

/** Keeps the same content once, however often it comes; answers with its digest. */
export function keep(dir: string, content: string | Uint8Array): string {
  const name = digest(content)
  const file = join(dir, FILES, name)
  if (existsSync(file)) return name
  mkdirSync(join(dir, FILES), { recursive: true })
  writeFileSync(file, content)
  return name
}

/** Throws for a name that is no digest: recordings are handed round, and it might be a path. */
export function keptBytes(dir: string, name: string): Buffer {
  if (!/^[\da-f]{64}$/.test(name)) throw new Error(`No kept file is called ${name}.`)
  return readFileSync(join(dir, FILES, name))
}
