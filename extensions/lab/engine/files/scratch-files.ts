import { statSync } from 'node:fs'
import { dirname } from 'node:path'
import { badInput, missing } from '#packages/contracts'
import { fileSettingsOf } from '../../catalogue/tools.ts'
import { playName } from '../play/play-tools.ts'
import { databaseEndings } from '../play/settings/choices.ts'
import { folderWords } from '../play/settings/folder-words.ts'
import { DOCUMENTS, startFolder } from '../play/settings/tool-settings.ts'
import { changed } from '../state/changed.ts'
import type { KeptFile, NewFile, ScratchFile } from '../types/files.ts'
import { cardMoves } from './card-moves.ts'
import { isOnCard, keepDatabase, makeDatabase } from './database-card.ts'
import { followKept } from './execute/goes.ts'
import { writeText } from './file-text.ts'
import { setCurrent, subjectWords, viewSettings } from './file-tools.ts'
import { keepScratch } from './keep-scratch.ts'
import { inDocuments, labFile } from './lab-file.ts'
import { inScratch } from './scratch.ts'
import { madeBeside, untitledName } from './untitled.ts'

interface Keep {
  /** What the person sees, where that isn’t written yet. */
  text?: string
  /** The path of a place in Documents. */
  into?: string
}

/** Begins an untitled file of a tool; a database’s card opens it. */
export async function makeFile(tool: string, ending?: string): Promise<NewFile> {
  const own = ending?.toLowerCase().replace(/^(?!\.)/, '.')
  if (databaseEndings(tool).length > 0) return cardMoves()(() => makeDatabase(tool, own))
  const settings = viewSettings(tool)
  if (!settings) {
    throw badInput(
      `${subjectWords(tool)} makes no file of its own here: a tool with a file view does (Python, Node, Rust, Go…), and SQLite and DuckDB a database file.`,
    )
  }
  const { opens, starts = '' } = settings
  if (own && !opens.includes(own)) {
    throw badInput(`${playName(tool)}’s file view opens ${opens.join(', ')} files.`)
  }
  const name = untitledName(tool, own ?? opens[0] ?? '')
  const path = `scratch/${tool}/${name}`
  writeText(labFile(path), starts)
  setCurrent(tool, path)
  return { path, name, tool, database: false }
}

/** Moves an untitled file into Documents, with what belongs to it. `text` is written first. */
export async function keepFile(path: string, name: string, options: Keep = {}): Promise<KeptFile> {
  const file = inScratch(path)
  return cardMoves()(() => keepInTurn(file, name, options))
}

async function keepInTurn(
  file: ScratchFile,
  name: string,
  { text, into }: Keep,
): Promise<KeptFile> {
  const { tool, rel: was } = file
  if (text !== undefined) writeText(labFile(was), text)
  const folder = keepPlace(tool, into)
  const database = isOnCard(file)
  const endings = fileSettingsOf(tool)?.opens ?? []
  const { at, moved, ...kept } = database
    ? await keepDatabase(file, name, folder)
    : keepScratch(was, name, folder, madeBeside(was, endings))
  if (!database) setCurrent(tool, kept.path)
  followKept(was, kept.path, kept.name, moved)
  changed('shelf')
  return {
    path: kept.path,
    name: kept.name,
    mtime: statSync(at).mtimeMs,
    place: folderWords(folder),
    was,
    database,
    moved: moved.map((one) => one.path),
  }
}

/** The folder of a place in Documents; without one, where the tool’s programs run. */
function keepPlace(tool: string, into = ''): string {
  const place = into.replace(/\/+$/, '')
  if (place && place !== DOCUMENTS) {
    const folder = dirname(inDocuments(`${place}/_`).at)
    if (statSync(folder, { throwIfNoEntry: false })?.isDirectory()) return folder
    throw missing(`There’s no place “${into}” in Documents.`)
  }
  return startFolder(tool)
}
