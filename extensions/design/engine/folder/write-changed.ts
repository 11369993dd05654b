import { readFileSync, statSync } from 'node:fs'
import { writeAtomic } from '#packages/store'

/**
 * Writes a file whose text differs, and answers whether it did. File times, git and every cached
 * picture rest on files that aren’t written again without need.
 */
export function writeChanged(file: string, text: string): boolean {
  if (textIn(file) === text) return false
  writeAtomic(file, text)
  return true
}

/**
 * Undefined when there is no such file; one that can’t be read throws. Nor is a device or a pipe any,
 * where a link in a design from elsewhere may lead: reading it would never end.
 */
export function textIn(file: string): string | undefined {
  try {
    const stat = statSync(file)
    if (!stat.isFile() && !stat.isDirectory()) return undefined
    return readFileSync(file, 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}
