import { missing } from '#packages/contracts'
import { endingOf, fileSettingsOf } from '../../catalogue/tools.ts'
import type { OpenFile } from '../types/files.ts'
import { currentFiles } from './current-files.ts'
import { infoOf } from './file-info.ts'
import { fileThere } from './file-text.ts'
import { subjectWords, viewSettings } from './file-tools.ts'
import { openFile } from './file-views.ts'
import { labFile } from './lab-file.ts'
import { scratchFiles } from './scratch.ts'
import { untitledName } from './untitled.ts'

/**
 * What a tool’s file view shows: its current file, else its newest untitled one, else (or with `fresh`)
 * a new one, which saving it makes.
 */
export async function toolFile(
  tool: string,
  { fresh }: { fresh?: boolean } = {},
): Promise<OpenFile> {
  const settings = viewSettings(tool)
  if (!settings) throw noView(tool)
  for (const path of fresh ? [] : viewFiles(tool)) {
    try {
      return await openFile(path, tool)
    } catch {
      // It went, or isn’t text: the next one.
      if (currentFiles().get(tool) === path) currentFiles().delete(tool)
    }
  }
  const name = untitledName(tool, settings.opens[0] ?? '')
  const file = labFile(`scratch/${tool}/${name}`)
  return { ...infoOf(file, tool), text: settings.starts ?? '', mtime: null }
}

function noView(tool: string) {
  const why =
    tool === 'terminal'
      ? ': a .sh opens from Documents, and Execute types it on the Terminal'
      : fileSettingsOf(tool)
        ? ': a .sql opens from Documents, and Execute runs it on its card'
        : ''
  return missing(`${subjectWords(tool)} has no file view${why}.`)
}

/** The path of the file that a tool’s view shows; null for none. */
export function currentOf(tool: string): string | null {
  return viewFiles(tool).find(isFileThere) ?? null
}

/** The current file, then the untitled ones that the tool opens, the newest first. */
function viewFiles(tool: string): string[] {
  const current = currentFiles().get(tool)
  const endings = viewSettings(tool)?.opens ?? []
  const untitled = scratchFiles(tool)
    .filter((name) => endings.includes(endingOf(name)))
    .map((name) => `scratch/${tool}/${name}`)
  return current === undefined ? untitled : [current, ...untitled]
}

function isFileThere(path: string): boolean {
  try {
    return fileThere(labFile(path)) !== undefined
  } catch {
    return false
  }
}
