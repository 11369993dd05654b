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

export function keptBytes(dir: string, name: string): Buffer {
  return readFileSync(join(dir, FILES, name))
}
