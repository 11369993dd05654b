import { TessaryError } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { fileSettingsOf } from '../../catalogue/tools.ts'
import { plainPath } from '../places/paths.ts'
import { closeTool } from '../play/session/sessions.ts'
import { changed } from '../state/changed.ts'
import type { ScratchFile } from '../types/files.ts'
import { cardMoves } from './card-moves.ts'
import { isOnCard, removeDatabase } from './database-card.ts'
import { executing } from './execute/goes.ts'
import { inScratch, scratchOf } from './scratch.ts'
import { madeBeside, SIDE_ENDINGS } from './untitled.ts'

/** Removes an untitled file with what runs made beside it; gives the names. A run of it ends first. */
export async function removeScratchFile(
  path: string,
): Promise<{ removed: string[]; tool: string }> {
  if (/^documents(?:\/|$)/.test(plainPath(path))) {
    const line = 'Documents’ files are yours: delete them in Documents.'
    throw new TessaryError(line, { status: 403 })
  }
  const file = inScratch(path)
  const { tool, rel } = file
  // Whether it ends well or not, its file goes.
  if (executing(tool) === rel) await closeTool(`file:${tool}`).catch(() => {})
  const removed = await cardMoves()(async () =>
    isOnCard(file) ? removeDatabase(file, () => removeAll(file)) : removeAll(file),
  )
  changed('shelf')
  return { removed, tool }
}

function removeAll({ tool, rel, name }: ScratchFile): string[] {
  const beside = madeBeside(rel, fileSettingsOf(tool)?.opens ?? [])
  const sides = SIDE_ENDINGS.map((ending) => name + ending)
  const folder = diskFiles(scratchOf(tool))
  const there = [name, ...beside, ...sides].filter((one) => folder.exists(one))
  for (const one of there) folder.remove(one)
  return there
}
