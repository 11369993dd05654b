import { lstatSync } from 'node:fs'
import { join } from 'node:path'
import { basename, dirname, extname } from 'node:path/posix'
import { fitStem } from '../../places/names.ts'

/** The path, or the first free one with "-2", "-3" … before its ending. */
export function freePath(pile: string, path: string): string {
  const ending = extname(path)
  const stem = join(dirname(path), fitStem(basename(path, ending)))
  for (let count = 1; ; count++) {
    const free = count === 1 ? path : `${stem}-${count}${ending}`
    // A link that leads nowhere takes its place too.
    if (!lstatSync(join(pile, free), { throwIfNoEntry: false })) return free
  }
}
