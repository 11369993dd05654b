import { perEngine } from '#packages/engine'
import { notBuilt } from '../../not-built.ts'
import type { FileGo } from '../../types/files.ts'

/** Each tool’s last run of a file, by its session’s key, "file:<tool>". */
export const goes = perEngine(() => new Map<string, FileGo>())

/** The file that a tool runs just now. */
export function executing(tool: string): string | undefined {
  return notBuilt('the file that runs', tool)
}

/** Has the runs of an untitled file, and what they made, follow it to where it is kept. */
export function followKept(
  was: string,
  path: string,
  name: string,
  moved: { was: string; path: string; name: string }[],
): void {
  notBuilt('runs that follow their file', was, path, name, moved)
}
