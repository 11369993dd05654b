import { open, stat } from 'node:fs/promises'
import { isAbsolute, resolve } from 'node:path'

/*
 * Folders and files that the person picked on this computer.
 */

/** The folder at that path; undefined when it is none. */
export async function folderAt(path: unknown): Promise<string | undefined> {
  if (typeof path !== 'string' || !isAbsolute(path)) return undefined
  const stats = await stat(path).catch(() => undefined)
  return stats?.isDirectory() ? resolve(path) : undefined
}

/** A file’s size and its first bytes, at most so many. Throws when they can’t be read. */
export async function startOfFile(path: string, most: number) {
  // To open a pipe would wait for whoever writes to it.
  if (!(await stat(path)).isFile()) throw new Error('not a file')
  const file = await open(path)
  try {
    const { size } = await file.stat()
    const { bytesRead, buffer } = await file.read(Buffer.alloc(most), 0, most, 0)
    return { size, bytes: buffer.subarray(0, bytesRead) }
  } finally {
    await file.close()
  }
}
