import { resolve, sep } from 'node:path'
import { fileInPlace } from '../../places/file-in-place.ts'
import { documentsDir } from '../../places/folders.ts'
import { lab } from '../../state/lab.ts'
import { filesBelow } from './project-files.ts'

/** Entries of a config that are heeded. Each may walk the whole project. */
const MOST_ENTRIES = 100

/** The files in which a project’s tables are written, sorted. `schema` has paths, folders and patterns. */
export async function schemaFilesOf(dir: string, schema: string[]): Promise<string[]> {
  const files = new Set<string>()
  for (const entry of new Set(schema.slice(0, MOST_ENTRIES))) {
    for (const file of await filesFor(dir, entry)) files.add(file)
  }
  return [...files].sort()
}

async function filesFor(dir: string, entry: string): Promise<string[]> {
  const path = resolve(dir, entry)
  if (entry.includes('*')) {
    const base = resolve(dir, entry.slice(0, entry.indexOf('*')).replace(/[^/]*$/, '') || '.')
    const files = await filesBelow(base)
    return files.filter((file) => isCode(file) && fits(slashed(file), slashed(path)))
  }
  const isFile = await fileInPlace(documentsDir(lab().root), path, () => true)
  return isFile ? [path] : (await filesBelow(path)).filter(isCode)
}

function isCode(file: string) {
  return /\.[cm]?[jt]s$/.test(file) && !file.endsWith('.d.ts')
}

const slashed = (path: string) => path.replaceAll(sep, '/')

/**
 * Whether a path fits a pattern: "**" stands for any letters, "*" for any but "/". No regular expression,
 * since somebody’s pattern could keep one busy for ever.
 */
export function fits(path: string, pattern: string): boolean {
  /** How far into the path the parts so far may reach. */
  let ends = new Set([0])
  for (const part of pattern.split(/(\*\*\/?|\*)/)) {
    const next = new Set<number>()
    for (const end of ends) {
      if (!part.startsWith('*')) {
        if (path.startsWith(part, end)) next.add(end + part.length)
        continue
      }
      for (let at = end; at <= path.length && !next.has(at); at++) {
        next.add(at)
        if (part === '*' && path[at] === '/') break
      }
    }
    ends = next
  }
  return ends.has(path.length)
}
