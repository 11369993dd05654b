import type { Dirent } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import { fileInPlace } from '../../places/file-in-place.ts'
import { documentsDir } from '../../places/folders.ts'
import { reallyInside } from '../../places/paths.ts'
import { lab } from '../../state/lab.ts'

/*
 * A project’s own texts name its files, and may name any file of this computer. Only what really lies in
 * Documents is read.
 */

/** Bytes. What people and drizzle-kit write is far smaller. */
const MOST = 8_000_000

export interface ProjectFile {
  text: string
  /** Milliseconds. */
  mtime: number
}

/** Undefined for a file that isn’t there, or lies elsewhere. */
export async function readProjectFile(path: string, most = MOST): Promise<ProjectFile | undefined> {
  return fileInPlace(documentsDir(lab().root), path, (file) => ({
    text: file.read(Math.min(most, file.size)).toString(),
    mtime: file.mtime,
  }))
}

/** The path from the Lab’s home, as the window names it. */
export function homePath(path: string): string {
  return relative(lab().root, path).replaceAll(sep, '/')
}

/** What is in a folder; nothing when it can’t be read. */
export async function entriesOf(folder: string): Promise<Dirent[]> {
  if (!isInDocuments(folder)) return []
  return readdir(folder, { withFileTypes: true }).catch(() => [])
}

/** All files below a folder, but for packages and hidden ones. */
export async function filesBelow(folder: string): Promise<string[]> {
  const files: string[] = []
  for (const entry of await entriesOf(folder)) {
    const { name } = entry
    if (name.startsWith('.') || name === 'node_modules') continue
    const path = join(folder, name)
    if (entry.isDirectory()) files.push(...(await filesBelow(path)))
    else if (entry.isFile() || isInDocuments(path)) files.push(path)
  }
  return files
}

function isInDocuments(path: string) {
  return reallyInside(documentsDir(lab().root), path)
}
