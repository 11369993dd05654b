import { realpathSync } from 'node:fs'
import { homedir } from 'node:os'
import { relative, sep } from 'node:path'
import { within } from './file-names.ts'

/** The path as people read it: their home folder is "~". */
export function shownPath(path: string): string {
  const holds = [homedir(), realHome()].find((folder) => within(path, folder))
  if (holds === undefined) return path
  const inside = relative(holds, path)
  return inside ? `~${sep}${inside}` : '~'
}

/** A Mac’s folders, for one, may lead to it by a link. */
function realHome(): string {
  try {
    return realpathSync.native(homedir())
  } catch {
    return homedir()
  }
}
