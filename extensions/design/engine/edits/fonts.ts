import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { inWords } from '#packages/contracts'
import { fileStat } from '../assets/asset-files.ts'
import { readDesign } from '../folder/design-file.ts'
import { textIn, writeChanged } from '../folder/write-changed.ts'
import {
  addFontFiles,
  addShipped,
  type DroppedFile,
  MOST_BYTES,
  removeFamily,
} from '../fonts/edit-fonts.ts'
import { addGoogle, fetchGoogle } from '../fonts/google-fonts.ts'
import { sameName } from '../fonts/shipped.ts'
import { fontsPair, writeFonts } from '../fonts/write-fonts.ts'
import { cacheRoot } from '../store/folders.ts'
import { fontOf, isType } from '../system/token-kinds.ts'
import { readVars, setVar } from '../system/tokens.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { mayEditPane, paneEdit } from './edit.ts'
import { TOKENS } from './set-token.ts'
import { withFamily } from './with-family.ts'

/** A file that was dropped, or one on disk. */
export type GivenFile = { name: string } & ({ bytes: Uint8Array } | { path: string })

const ADD = 'Add fonts'

export function addYourFonts(project: DesignProject, files: GivenFile[]): VersionRow {
  return paneEdit(project, ADD, ['fonts'], (dir) => {
    const before = new Set(readDesign(dir).fonts?.map(({ family }) => family))
    const added = addFontFiles(dir, files.flatMap(droppedFile))
    const fresh = writeFonts(dir)
      .map(({ family }) => family)
      .filter((family) => !before.has(family))
    const what = added.length === 1 ? 'a file' : `${added.length} files`
    return { files: added, line: `Fonts: added ${inWords(fresh) || what}` }
  })
}

export function addShippedFont(project: DesignProject, family: string): VersionRow {
  return paneEdit(project, ADD, ['fonts'], (dir) => {
    const files = addShipped(dir, fontsPair(dir), family)
    writeFonts(dir)
    return { files, line: `Fonts: added ${family}` }
  })
}

export async function addGoogleFont(project: DesignProject, name: string): Promise<VersionRow> {
  mayEditPane(project, ADD)
  const fetched = await fetchGoogle(cacheRoot(), name)
  return paneEdit(project, ADD, ['fonts'], (dir) => {
    const files = addGoogle(dir, fontsPair(dir), fetched)
    writeFonts(dir)
    return { files, line: `Fonts: got ${fetched.family} from Google Fonts` }
  })
}

/** Takes a family out; the type that used it falls back to the system’s font. */
export function removeFont(project: DesignProject, family: string): VersionRow {
  return paneEdit(project, 'Take fonts out', ['fonts'], (dir) => {
    const files = removeFamily(dir, fontsPair(dir), family)
    const sheet = join(dir, TOKENS)
    const css = textIn(sheet) ?? ''
    const roles = readVars(css).filter(
      (token) => isType(token) && sameName(fontOf(token.light).font, family),
    )
    const changed = roles.reduce(
      (text, { name, light }) => setVar(text, name, { light: withFamily(light) }),
      css,
    )
    if (roles.length > 0 && writeChanged(sheet, changed)) files.push(TOKENS)
    writeFonts(dir)
    return { files, line: `Fonts: took out ${family}` }
  })
}

/** A path without a file has no bytes; nor has one that is too large for a font. */
function droppedFile(file: GivenFile): DroppedFile[] {
  if ('bytes' in file) return [file]
  const size = fileStat(file.path)?.size ?? 0
  return size > 0 && size <= MOST_BYTES ? [{ name: file.name, bytes: readFileSync(file.path) }] : []
}
