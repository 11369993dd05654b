import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { join } from 'node:path'
import { isRecord } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { ownDir } from '../places/folders.ts'
import { recordOf } from '../places/records.ts'
import { filesOf, type PileFile } from './files-of.ts'

/** A file with more bytes stays out of the snapshots. */
export const BIG = 50 * 1024 * 1024

/**
 * Bytes that are read for the hashes of one look. A file that is nearly all holes may say that it holds
 * millions of terabytes, and a run’s end waits for them.
 */
const MOST_READ = 8 * 1024 ** 3

/** An entry of `big.json`, which has one for each big file of the place, by its path. */
export interface BigFile extends PileFile {
  sha256: string
}

export function bigOf(pile: string): Record<string, BigFile> {
  const json = diskFiles(ownDir(recordOf(pile))).readJson('big.json')
  return isRecord(json) ? (json as Record<string, BigFile>) : {}
}

/**
 * Brings `big.json` up to date; gives each big file’s SHA-256. Only what changed is read. A run may
 * still write the file meanwhile: then it is read again the next time.
 */
export async function refreshBig(
  pile: string,
  files?: Map<string, PileFile>,
): Promise<Record<string, string>> {
  const before = bigOf(pile)
  const present = files ?? (await filesOf(pile)).files
  const entries: [string, BigFile][] = []
  let left = MOST_READ
  for (const [path, file] of present) {
    if (file.bytes <= BIG) continue
    const old = before[path]
    const isSame = old?.bytes === file.bytes && old.mtime === file.mtime
    const sha256 = isSame ? old.sha256 : await hashOf(join(pile, path), file, left)
    if (!isSame) left = Math.max(0, left - file.bytes)
    // A file that went meanwhile.
    if (sha256) entries.push([path, { ...file, sha256 }])
  }
  entries.sort(([one], [other]) => (one < other ? -1 : 1))
  const big = Object.fromEntries(entries)
  if (JSON.stringify(big) !== JSON.stringify(before)) {
    diskFiles(ownDir(recordOf(pile))).writeJson('big.json', big)
  }
  return Object.fromEntries(entries.map(([path, { sha256 }]) => [path, sha256]))
}

/** Of what isn’t read, its size and time stand for the rest. */
async function hashOf(path: string, file: PileFile, most: number): Promise<string | undefined> {
  const hash = createHash('sha256')
  try {
    if (most > 0) {
      for await (const piece of createReadStream(path, { end: most - 1 })) hash.update(piece)
    }
    if (file.bytes > most) hash.update(`${file.bytes} ${file.mtime}`)
    return hash.digest('hex')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}
