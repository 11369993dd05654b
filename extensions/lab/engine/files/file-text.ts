import { isUtf8 } from 'node:buffer'
import { constants, type Stats, statSync } from 'node:fs'
import { basename, dirname } from 'node:path'
import { badInput, TessaryError } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { readInPlace } from '../places/file-in-place.ts'
import { documentsDir, scratchDir } from '../places/folders.ts'
import { realOf } from '../places/paths.ts'
import { lab } from '../state/lab.ts'
import type { LabFile } from '../types/files.ts'
import { saveTimes } from './save-times.ts'

/** In bytes. A run can leave a file that says it holds terabytes. */
const MOST = 50_000_000

/** A file of the Lab; undefined when nothing is there. Throws 400 for a folder. */
export function fileThere({ at, rel }: LabFile): Stats | undefined {
  const entry = statSync(at, { throwIfNoEntry: false })
  if (entry && !entry.isFile()) throw badInput(`“${rel}” is a place, not a file.`)
  return entry
}

/**
 * A file’s whole text; undefined when it isn’t there. Throws for other bytes, which would come back
 * changed from an editor; `so` says what doesn’t happen then.
 */
export function textIn({ at, scratch }: LabFile, so: string): string | undefined {
  const { root } = lab()
  const bytes = readInPlace(scratch ? scratchDir(root) : documentsDir(root), at, MOST + 1)
  if (!bytes) return undefined
  const name = basename(at)
  if (bytes.length > MOST) {
    const fix = 'The editor takes files of up to 50 MB.'
    throw new TessaryError(`${name} is too big, so ${so}.`, { fix, status: 413 })
  }
  if (bytes.includes(0) || !isUtf8(bytes)) {
    throw new TessaryError(`${name} isn’t text, so ${so}.`, { status: 415 })
  }
  return bytes.toString()
}

/**
 * Writes a file whole, but over nothing that isn’t text, can’t be read or is read-only; gives its new
 * modification time.
 */
export function writeText(file: LabFile, text: string): number {
  const so = 'it isn’t written over'
  const entry = fileThere(file)
  if (entry && textIn(file, so) === undefined) {
    throw new TessaryError(`${basename(file.at)} can’t be read, so ${so}.`, { status: 403 })
  }
  // The new file would take the place of a locked one all the same.
  if (entry && !(entry.mode & constants.S_IWUSR)) {
    throw new TessaryError(`${basename(file.at)} is read-only, so ${so}.`, { status: 403 })
  }
  // A link within Documents stays one.
  const path = (file.scratch ? undefined : realOf(file.at)) ?? file.at
  diskFiles(dirname(path)).writeBytes(basename(path), text)
  const { mtimeMs } = statSync(path)
  saveTimes().set(file.at, mtimeMs)
  return mtimeMs
}
