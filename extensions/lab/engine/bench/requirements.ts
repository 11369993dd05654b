import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { requirementsOf } from '#packages/sandbox'
import { ownDir } from '../places/folders.ts'
import { recordOf } from '../places/records.ts'

/** The packages that a folder’s record names, one a line in `requirements.txt`. */
export function readReqs(pile: string): string[] {
  return reqsIn(recordOf(pile))
}

/** The same for who waits meanwhile: a place may get another name, and its record stays where it is. */
export function reqsIn(record: string): string[] {
  const file = join(ownDir(record), 'requirements.txt')
  return existsSync(file) ? requirementsOf(readFileSync(file, 'utf8').split('\n')) : []
}
