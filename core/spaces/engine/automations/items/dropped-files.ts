import { statSync } from 'node:fs'
import { spaces } from '../../bound.ts'
import type { SourceItem, SourceRead } from '../../types.ts'

/** A file that changed since may still be on its way into the folder. */
const SETTLED_MS = 10_000

/** The files that the person dropped into the space; those on their way are marked. */
export function droppedFiles(space: string): SourceRead {
  const { files, memory } = spaces()
  const folder = files.dropped(space)
  const items = folder.walk().flatMap((name): SourceItem[] => {
    const path = folder.path(name)
    const item = { name, path }
    if (memory) return [{ key: name, item }]
    const stats = statSync(path, { throwIfNoEntry: false })
    if (!stats) return []
    // A copied file keeps its own dates, but this one tells when it last changed here.
    const isComing = Date.now() - stats.ctimeMs < SETTLED_MS
    return [{ key: name, item, rank: stats.mtimeMs, ...(isComing && { coming: true }) }]
  })
  return { items }
}
