import { copyFileSync, existsSync, statSync, utimesSync } from 'node:fs'

/**
 * Git tells a change by a file’s size and the second it was written in, and looks into those as
 * young as the index itself. A copy that were younger would hide what changed in that second.
 */
export function copyIndex(index: string, to: string) {
  if (!existsSync(index)) return
  const { atime, mtime } = statSync(index)
  copyFileSync(index, to)
  utimesSync(to, atime, mtime)
}
