import { readFileSync, statSync } from 'node:fs'

/** Characters, and bytes of a file. Above, reading and comparing would hold up the engine. */
const LARGEST = 2 ** 21

export function isComparable(text: string): boolean {
  return text.length <= LARGEST && !text.includes('\0')
}

/** Null when there is no such file; undefined when it can’t be read as text. */
export function readText(path: string): string | null | undefined {
  try {
    const file = statSync(path)
    if (!file.isFile() || file.size > LARGEST) return undefined
    // The kernel’s own files say 0 too, and some never end.
    if (file.size === 0) return ''
    const text = new TextDecoder('utf-8', { fatal: true }).decode(readFileSync(path))
    return isComparable(text) ? text : undefined
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException
    return code === 'ENOENT' || code === 'ENOTDIR' ? null : undefined
  }
}
