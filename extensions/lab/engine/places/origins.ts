import { existsSync } from 'node:fs'
import { basename, dirname } from 'node:path'
import { isRecord } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import type { BringOrigin } from '../types/bring.ts'
import { originPath } from './paths.ts'
import { recordOf } from './records.ts'

const ENDING = '.origin.json'

/** Where all that was brought into a place came from, the newest first. */
export function originsIn(pile: string): BringOrigin[] {
  const record = diskFiles(recordOf(pile))
  return record
    .walk('in')
    .filter((path) => path.endsWith(ENDING))
    .map((path) => record.readJson(path))
    .filter(isOrigin)
    .sort((one, other) => other.run - one.run)
}

/**
 * Writes down where a file or folder of the place came from. Files of one name but for their endings, and
 * what comes into one folder later, have origins of their own.
 */
export function writeOrigin(pile: string, file: string, origin: BringOrigin) {
  const path = originPath(pile, file)
  const stem = path.slice(0, -ENDING.length)
  let free = path
  for (let count = 2; existsSync(free); count++) free = `${stem}-${count}${ENDING}`
  diskFiles(dirname(free)).writeJson(basename(free), origin)
}

/** Has a fork know, too, where its files came from. The runs that brought them are none of its own. */
export function copyOrigins(pile: string, fork: string) {
  for (const origin of originsIn(pile)) {
    const [file] = origin.files
    if (file) writeOrigin(fork, file, { ...origin, run: 0 })
  }
}

function isOrigin(json: unknown): json is BringOrigin {
  return (
    isRecord(json) &&
    Number.isInteger(json.run) &&
    isRecord(json.from) &&
    typeof json.from.says === 'string' &&
    Array.isArray(json.files) &&
    json.files.every((file) => typeof file === 'string')
  )
}
