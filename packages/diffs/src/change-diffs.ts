import { isRecord } from '#packages/contracts'
import { fileDiff } from './file-diff.ts'
import { patchDiffs } from './patch-diffs.ts'
import type { FileDiff } from './types.ts'

interface Change {
  path: string
  type: unknown
  /** The whole text of a file that is new or deleted, else hunks. */
  text: string
  /** Where the file went. */
  moved?: unknown
}

/**
 * Reads the changes that Codex tells of: as it makes them (a list, each with its `diff`), or as its own
 * session files keep them (by path, with a `unified_diff` or the whole `content`).
 */
export function changeDiffs(changes: unknown): FileDiff[] {
  return changesIn(changes).flatMap(({ path, type, text, moved }) => {
    if (type === 'add') return fileDiff(path, null, text) ?? []
    if (type === 'delete') return fileDiff(path, text, null) ?? []
    // Any name will do for reading the hunks.
    const [diff] = patchDiffs(`--- a/file\n+++ b/file\n${text}`)
    if (!diff?.hunks.length) return []
    return { ...diff, path: typeof moved === 'string' && moved ? moved : path }
  })
}

function changesIn(changes: unknown): Change[] {
  if (Array.isArray(changes)) {
    return changes.filter(isRecord).flatMap(({ path, kind, diff }) => {
      const { type, move_path: moved } = isRecord(kind) ? kind : { type: kind }
      return typeof path === 'string' && typeof diff === 'string'
        ? { path, type, text: diff, moved }
        : []
    })
  }
  return Object.entries(isRecord(changes) ? changes : {}).flatMap(([path, change]) => {
    if (!isRecord(change)) return []
    const { type, unified_diff: hunks, content, move_path: moved } = change
    const text = hunks ?? content
    return typeof text === 'string' ? { path, type, text, moved } : []
  })
}
