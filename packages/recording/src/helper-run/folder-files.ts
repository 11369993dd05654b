import { isUtf8 } from 'node:buffer'
import { type Dirent, readdirSync, readFileSync, type Stats, statSync } from 'node:fs'
import { join } from 'node:path'
import { digest } from '../normal/digest.ts'
import { standStill } from '../normal/ids.ts'
import { stabiliseText } from '../normal/stabilise.ts'
import type { NormaliseOptions } from '../types/index.ts'

/** A helper may work in the person’s own folder, with all that they have. */
const MOST_FILES = 50_000
const MOST_BYTES = 2 ** 30
/** A larger file is passed over. */
const LARGEST = 2 ** 26
/** Longer texts are data, which hold no ids of a run. */
const LONGEST_TEXT = 2 ** 18

/** What programs fetch again, and what the macOS Finder leaves. */
const PASSED_OVER = new Set(['node_modules', '.DS_Store'])

/** Hears of a file that is new or changed since the last look. */
type OnRead = (path: string, name: string, bytes: Buffer) => void

/**
 * Looks at a folder again and again, reading only what changed: each file’s path to its digest.
 * Undefined when it holds too much. A text that would differ in another run, by its times, ids or
 * folders, has two digests: of the text without these and, after "-", of the file as it is. With a mask
 * both paths and texts count as the demo person’s, which a replay has.
 */
export function folderFiles(folder: string, options: NormaliseOptions) {
  const toDemo = (name: string) => options.mask?.keepText(name) ?? name
  const names = new Map<string, { stamp: string; name: string }>()

  function nameOf(bytes: Buffer): string {
    const exact = digest(bytes)
    if (bytes.length > LONGEST_TEXT || !isUtf8(bytes)) return exact
    const text = bytes.toString()
    const still = standStill(stabiliseText(text, options))
    return still === text ? exact : `${digest(still)}-${exact}`
  }

  return (onRead?: OnRead): Record<string, string> | undefined => {
    const files: [path: string, name: string][] = []
    let bytesHere = 0
    for (const { path, place } of filesBelow(folder, toDemo)) {
      const stats = statsOf(place)
      if (!stats || stats.size > LARGEST) continue
      bytesHere += stats.size
      if (files.length === MOST_FILES || bytesHere > MOST_BYTES) return undefined

      const stamp = `${stats.ino} ${stats.ctimeMs} ${stats.size}`
      let before = names.get(path)
      if (before?.stamp !== stamp) {
        const bytes = bytesOf(place)
        if (!bytes) continue
        before = { stamp, name: nameOf(bytes) }
        names.set(path, before)
        onRead?.(path, before.name, bytes)
      }
      files.push([path, before.name])
    }
    return Object.fromEntries(files)
  }
}

/**
 * Whether a path leads into a repository’s own folder. That is never kept nor put back: its hooks and
 * settings name programs that git runs.
 */
export function isInGit(path: string): boolean {
  return path.split('/').some((name) => name.toLowerCase() === '.git')
}

/** By their paths below the folder, in order. Not through links, which may lead anywhere. */
function* filesBelow(
  folder: string,
  toDemo: (name: string) => string,
  below = '',
): Generator<{ path: string; place: string }, void> {
  const entries = entriesOf(folder)
    .filter(({ name }) => !PASSED_OVER.has(name) && !isInGit(name))
    .map((entry) => ({ entry, name: toDemo(entry.name) }))
    .sort((a, b) => (a.name < b.name ? -1 : 1))
  for (const { entry, name } of entries) {
    const place = join(folder, entry.name)
    if (entry.isDirectory()) yield* filesBelow(place, toDemo, `${below}${name}/`)
    else if (entry.isFile()) yield { path: below + name, place }
  }
}

/* The helper goes on working, so that anything may be gone in the next moment. */

function entriesOf(folder: string): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true })
  } catch {
    return []
  }
}

function statsOf(file: string): Stats | undefined {
  try {
    return statSync(file)
  } catch {
    return undefined
  }
}

function bytesOf(file: string): Buffer | undefined {
  try {
    return readFileSync(file)
  } catch {
    return undefined
  }
}
