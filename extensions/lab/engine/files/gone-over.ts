import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { scratchDir } from '../places/folders.ts'
import { overOf } from '../shelf/settings.ts'
import { shelfChanged } from '../shelf/shelf-changed.ts'
import { readShelf, writeShelf } from '../shelf/shelf-file.ts'
import { lab } from '../state/lab.ts'

/** Has databases’ cards run over no untitled file that is gone: the cards of all tools, or this one’s. */
export function forgetGoneOver(only?: string) {
  const { root } = lab()
  const { over = {}, ...shelf } = readShelf(root)
  const gone = Object.entries(over).filter(
    ([tool, { scratch }]) =>
      scratch &&
      (only === undefined || only === tool) &&
      !existsSync(join(scratchDir(root), tool, scratch)),
  )
  if (gone.length === 0) return
  const rest = { ...over }
  for (const [tool, { scratch: _, ...more }] of gone) {
    const own = overOf(more)
    if (own) rest[tool] = own
    else delete rest[tool]
  }
  writeShelf(root, Object.keys(rest).length > 0 ? { ...shelf, over: rest } : shelf)
  shelfChanged()
}
