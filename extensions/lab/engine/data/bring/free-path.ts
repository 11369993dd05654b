import { lstatSync } from 'node:fs'
import { join } from 'node:path'
import { extname } from 'node:path/posix'

/** The path, or the first free one with "-2", "-3" … before its ending. */
export function freePath(pile: string, path: string): string {
  const ending = extname(path)
  const stem = path.slice(0, path.length - ending.length)
  for (let count = 1; ; count++) {
    const free = count === 1 ? path : `${stem}-${count}${ending}`
    // A link that leads nowhere takes its place too.
    if (!lstatSync(join(pile, free), { throwIfNoEntry: false })) return free
  }
}
