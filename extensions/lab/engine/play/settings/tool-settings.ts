import { statSync } from 'node:fs'
import { join, posix } from 'node:path'
import { missing, TessaryError } from '#packages/contracts'
import { playgroundOf } from '../../../catalogue/tools.ts'
import { documentsDir } from '../../places/folders.ts'
import { reallyInside } from '../../places/paths.ts'
import { readShelf } from '../../shelf/shelf-file.ts'
import { lab } from '../../state/lab.ts'
import type { PlaygroundSettings } from '../../types/catalogue.ts'
import { isOneOff, isPlayTool, PLAY_WORDS } from '../play-tools.ts'

/** The Lab path of Documents, where programs start unless the person chose a place in it. */
export const DOCUMENTS = 'documents'

/** A program that runs once is one block from its start to its end. */
const ONE_OFF: PlaygroundSettings = {
  prompt: '$',
  lang: 'shell',
  ask: 'An answer',
  ends: { by: 'marks' },
  TERM: 'xterm-256color',
}

/** How a session’s program is spoken to: a tool’s, or one that runs once. */
export function toolSettings(tool: string): PlaygroundSettings & { where: string } {
  return isOneOff(tool) ? { ...ONE_OFF, where: DOCUMENTS } : cardSettings(tool)
}

/** The catalogue’s settings with the person’s own over them. Throws 404 for a tool without a card. */
export function cardSettings(tool: string): PlaygroundSettings & { where: string } {
  if (!isPlayTool(tool)) throw missing(`“${tool}” has no playground: ${PLAY_WORDS} have one.`)
  const settings = playgroundOf(tool)
  if (!settings) throw new TessaryError(`${tool} has no playground settings.`, { status: 500 })
  return { ...settings, where: readShelf(lab().root).settings?.[tool]?.where ?? DOCUMENTS }
}

/** Where a tool’s programs start: the folder that the person chose, as long as it is there, else Documents. */
export function startFolder(tool: string): string {
  const { root } = lab()
  return placeOf(readShelf(root).settings?.[tool]?.where ?? DOCUMENTS) ?? documentsDir(root)
}

/** The full path of Documents or a folder in it; undefined for any other. */
export function placeOf(where: string): string | undefined {
  const way = posix.normalize(where.replaceAll('\\', '/')).replace(/\/+$/, '')
  if (way !== DOCUMENTS && !way.startsWith(`${DOCUMENTS}/`)) return undefined
  const { root } = lab()
  const path = join(root, way)
  try {
    return statSync(path).isDirectory() && reallyInside(documentsDir(root), path) ? path : undefined
  } catch {
    return undefined
  }
}

/** The web link that a tool’s Execute sends its file to. */
export function endpointOf(tool: string): string | undefined {
  return readShelf(lab().root).settings?.[tool]?.endpoint
}
