import type { Dirent } from 'node:fs'
import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { recordOf } from '../places/records.ts'

/** Files looked at at a time. */
const TOGETHER = 64

export interface PileFile {
  bytes: number
  /** Whole milliseconds. */
  mtime: number
}

export interface PileFiles {
  /** By their paths from the place, with "/": no links, nothing of the engine’s own. */
  files: Map<string, PileFile>
  /** Folders that are repositories themselves, such as clones. */
  repositories: string[]
}

/** What lies in a place. What can’t be read is left out. */
export async function filesOf(pile: string): Promise<PileFiles> {
  const own = recordOf(pile) === pile ? ['.git', 'runs', '.lab'] : ['.git']
  const files = new Map<string, PileFile>()
  const repositories: string[] = []

  async function look(folder: string) {
    const entries = await entriesOf(join(pile, folder))
    if (folder && entries.some(({ name }) => name === '.git')) repositories.push(folder)
    const paths: string[] = []
    for (const entry of entries) {
      const path = folder ? `${folder}/${entry.name}` : entry.name
      if (entry.name === '.git' || own.includes(path)) continue
      if (entry.isDirectory()) await look(path)
      else if (entry.isFile()) paths.push(path)
    }
    for (let at = 0; at < paths.length; at += TOGETHER) {
      await Promise.all(paths.slice(at, at + TOGETHER).map(add))
    }
  }

  async function add(path: string) {
    const file = await lstat(join(pile, path)).catch(() => undefined)
    if (file) files.set(path, { bytes: file.size, mtime: Math.round(file.mtimeMs) })
  }

  await look('')
  return { files, repositories }
}

function entriesOf(folder: string): Promise<Dirent[]> {
  return readdir(folder, { withFileTypes: true }).catch(() => [])
}
