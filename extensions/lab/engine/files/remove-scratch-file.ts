import { TessaryError } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { fileSettingsOf } from '../../catalogue/tools.ts'
import { closeTool } from '../play/session/sessions.ts'
import { changed } from '../state/changed.ts'
import { executing } from './execute/goes.ts'
import { inScratch, scratchOf } from './scratch.ts'
import { madeBeside, SIDE_ENDINGS } from './untitled.ts'

/** Removes an untitled file with what runs made beside it; gives the names. A run of it ends first. */
export async function removeScratchFile(
  path: string,
): Promise<{ removed: string[]; tool: string }> {
  if (/^\/*documents(?:\/|$)/.test(path.replaceAll('\\', '/'))) {
    const line = 'Documents’ files are yours: delete them in Documents.'
    throw new TessaryError(line, { status: 403 })
  }
  const { tool, rel, name } = inScratch(path)
  // Whether it ends well or not, its file goes.
  if (executing(tool) === rel) await closeTool(`file:${tool}`).catch(() => {})
  const beside = madeBeside(rel, fileSettingsOf(tool)?.opens ?? [])
  const folder = diskFiles(scratchOf(tool))
  const sides = SIDE_ENDINGS.map((ending) => name + ending)
  const removed = [name, ...beside, ...sides].filter((one) => folder.exists(one))
  for (const one of removed) folder.remove(one)
  changed('shelf')
  return { removed, tool }
}
