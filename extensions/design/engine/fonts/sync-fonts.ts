import { copyFileSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { writeChanged } from '../folder/write-changed.ts'
import { readFont } from '../system/font-file.ts'
import { fontFromName } from '../system/font-name.ts'
import type { FontFamily, FontsPair } from '../types/folder.ts'
import { fontFiles } from './font-files.ts'
import { writeFontList } from './font-list.ts'
import { fontsCss } from './fonts-css.ts'
import { type ShippedFamily, sameName, shipped, shippedFile } from './shipped.ts'
import { usedFamilies } from './used-families.ts'

/**
 * Brings `fonts/`, the list of families, `src/fonts.css` and `.design/fonts.txt` in line. A shipped
 * family comes when a source names it and goes when none does. Afterwards each font file in
 * `fonts/` is a face of a listed family, and each face has its file.
 */
export function syncFonts(folder: string, pair: FontsPair): FontFamily[] {
  const used = usedFamilies(pair.sources())
  const isUsed = (family: string) => used.some((name) => sameName(name, family))

  const there = new Set(fontFiles(folder))
  const families = pair
    .read()
    .map((own) => ({ ...own, faces: own.faces.filter(({ file }) => there.has(file)) }))
    .filter(({ faces }) => faces.length > 0)
    .filter(({ from, kept, family }) => from !== 'shipped' || kept || isUsed(family))
  for (const one of shipped()) {
    const isListed = families.some(({ family }) => sameName(family, one.family))
    if (!isListed && isUsed(one.family)) families.push(copyShipped(folder, one))
  }
  takeInFiles(folder, families)

  pair.write(families)
  writeChanged(join(folder, 'src/fonts.css'), fontsCss(families))
  writeFontList(folder, families)
  return families
}

/** Copies a shipped family’s files into the design; answers its entry in the list. */
export function copyShipped(folder: string, { family, role, faces }: ShippedFamily): FontFamily {
  mkdirSync(join(folder, 'fonts'), { recursive: true })
  for (const { file } of faces) {
    const source = shippedFile(file)
    if (source) copyFileSync(source, join(folder, 'fonts', file))
  }
  return { family, from: 'shipped', role, faces }
}

/** Files that no family lists: what is left of a shipped one goes, all others become faces. */
function takeInFiles(folder: string, families: FontFamily[]) {
  const listedFiles = new Set(families.flatMap(({ faces }) => faces.map(({ file }) => file)))
  for (const file of fontFiles(folder).filter((name) => !listedFiles.has(name))) {
    const path = join(folder, 'fonts', file)
    if (shippedFile(file)) {
      rmSync(path)
      continue
    }
    const { family, weight, style } = readFont(readFileSync(path)) ?? fontFromName(file)
    const face = { file, weight, style }
    const its = families.find((other) => sameName(other.family, family))
    if (its) its.faces.push(face)
    else families.push({ family, from: 'yours', faces: [face] })
  }
}
