import { extname } from 'node:path'
import { diskFiles } from '#packages/store'
import { endingOf } from '../../catalogue/tools.ts'
import { databaseEndings } from '../play/settings/choices.ts'
import { inScratch, scratchFiles, scratchOf } from './scratch.ts'

/** What stands behind a database’s name in those of its side files, which hold its latest writes. */
export const SIDE_ENDINGS = ['-journal', '-wal', '-shm', '.wal']

/** A free name for an untitled file of a tool; those in `taken` aren’t free either. */
export function untitledName(tool: string, ending: string, taken: string[] = []): string {
  const folder = diskFiles(scratchOf(tool))
  for (let count = 1; ; count++) {
    const name = `untitled${count === 1 ? '' : `-${count}`}${ending}`
    if (!taken.includes(name) && !folder.exists(name)) return name
  }
}

/**
 * What a run made beside an untitled file: named as it is, with an ending that the tool’s own files
 * don’t have. Whoever asks for many hands in the `files` that may be it, and the folder isn’t read for each.
 */
export function madeBeside(path: string, endings: string[], files?: string[]): string[] {
  const { tool, name } = inScratch(path)
  const own = [...endings, ...databaseEndings(tool)]
  return (files ?? scratchFiles(tool))
    .filter((other) => other !== name && extname(other) && stemOf(other) === stemOf(name))
    .filter((other) => !own.includes(endingOf(other)))
    .filter((other) => !SIDE_ENDINGS.some((ending) => other.endsWith(ending)))
    .sort()
}

/** A name without its last ending. */
export function stemOf(name: string): string {
  return name.slice(0, name.length - extname(name).length)
}
