import { existsSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { sep } from 'node:path'
import type { Files } from '#packages/store'
import { spaces } from '../../bound.ts'
import type { SourceItem, SourceRead } from '../../types.ts'

/** A file that changed since may still be on its way into the folder. */
const SETTLED_MS = 10_000

/** The files that the person dropped into the space, by name; those on their way are marked. */
export async function droppedFiles(space: string): Promise<SourceRead> {
  const { files, memory } = spaces()
  const folder = files.dropped(space)
  if (memory) return { items: folder.walk().map((name) => fileItem(folder, name)) }
  if (!existsSync(folder.root)) return { items: [] }
  const names = (await readdir(folder.root, { recursive: true }))
    .map((name) => name.replaceAll(sep, '/'))
    .filter((name) => !/(\.tmp|(^|\/)\.DS_Store)$/.test(name))
  const items = await Promise.all(names.sort().map((name) => datedItem(folder, name)))
  return { items: items.flat() }
}

/** None for a folder, and for a file that went meanwhile. */
async function datedItem(folder: Files, name: string): Promise<SourceItem[]> {
  const item = fileItem(folder, name)
  const stats = await stat(item.item.path).catch(() => undefined)
  if (!stats?.isFile()) return []
  // A copied file keeps its own dates, but this one tells when it last changed here.
  const isComing = Date.now() - stats.ctimeMs < SETTLED_MS
  return [{ ...item, rank: stats.mtimeMs, ...(isComing && { coming: true }) }]
}

function fileItem(folder: Files, name: string) {
  return { key: name, item: { name, path: folder.path(name) } }
}
