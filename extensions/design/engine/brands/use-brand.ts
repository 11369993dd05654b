import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { missing } from '#packages/contracts'
import { dropPosters, POSTERS } from '../assets/asset-files.ts'
import { copyPosters, KIT_POSTERS } from '../assets/copy-posters.ts'
import { relinkModels } from '../assets/live-models.ts'
import { keepEdit, mayEdit } from '../edits/edit.ts'
import { TOKENS } from '../edits/set-token.ts'
import { readDesign, writeDesign } from '../folder/design-file.ts'
import { ownFile } from '../folder/own-file.ts'
import { contentMark } from '../folder/sources.ts'
import { fontFiles } from '../fonts/font-files.ts'
import { sameName } from '../fonts/shipped.ts'
import { tidy } from '../scaffold/tidy.ts'
import { design } from '../store/design.ts'
import type { DesignFile, FontFamily } from '../types/folder.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { copyAll, copyOver } from './copy-all.ts'
import { type BrandKit, brandDir, brandRev, readBrand } from './kits.ts'

/** Takes a brand kit into a design; undefined when the design is like that already. */
export function useBrand(
  given: DesignProject,
  name: string,
  update = false,
): VersionRow | undefined {
  const project = mayEdit(given, 'Use the brand')
  const kit = readBrand(name)
  if (!kit) {
    const fix = 'Make one from a design first: System › Make this a brand.'
    throw missing(`There is no brand called ${name}.`, fix)
  }
  const assets = kit.assets.map(({ file }) => `assets/${file}`)
  return keepEdit(project, [TOKENS, 'fonts', 'icons', POSTERS, ...assets], (dir) => {
    const files = copyKit(kit, brandDir(name), dir)
    const before = readDesign(dir)
    const after = withKit(before, kit, brandRev(name))
    dropFonts(dir, before.fonts, after.fonts)
    writeDesign(dir, after)
    relinkModels(dir)
    tidy(dir)
    return { files, line: update ? `Brand ${kit.name} updated` : `Uses the brand ${kit.name}` }
  })
}

/** Answers the paths that the kit has in the design. */
function copyKit({ assets }: BrandKit, kit: string, dir: string): string[] {
  const tokens = ownFile(kit, 'tokens.css')
  if (tokens) copyOver(tokens, join(dir, TOKENS))
  for (const { file } of assets) {
    const path = `assets/${file}`
    // A poster outlives the video that it was taken from.
    if (contentMark(join(kit, path)) !== contentMark(join(dir, path))) dropPosters(dir, file)
  }
  const names = assets.map(({ file }) => file)
  copyPosters([kit, KIT_POSTERS], [dir, POSTERS], names)
  return [
    ...(tokens ? [TOKENS] : []),
    ...copyAll(kit, dir, 'fonts'),
    ...copyAll(kit, dir, 'icons'),
    ...copyAll(kit, dir, 'assets', names),
  ]
}

function withKit(file: DesignFile, kit: BrandKit, rev: string): DesignFile {
  const at = design().e.store.now()
  const { fonts = [], assets = [] } = file
  const isKits = (family: string) => kit.fonts.some((font) => sameName(font.family, family))
  const files = new Set(kit.assets.map(({ file }) => file))
  return {
    ...file,
    fonts: [
      ...fonts.filter(({ from, family }) => from !== 'brand' && !isKits(family)),
      ...kit.fonts.map((family): FontFamily => ({ ...family, from: 'brand' })),
    ],
    icons: { sets: [...new Set(kit.icons.sets)] },
    assets: [
      ...assets.filter(({ file }) => !files.has(file)),
      ...kit.assets.map((asset) => ({ ...asset, from: 'brand' as const, at })),
    ],
    brand: { name: kit.name, rev, at },
  }
}

/** A font file that no family names would come back as one of the person’s own. */
function dropFonts(dir: string, before: FontFamily[] = [], after: FontFamily[] = []) {
  const filesOf = (families: FontFamily[]) =>
    new Set(families.flatMap(({ faces }) => faces.map(({ file }) => file)))
  const filesAfter = filesOf(after)
  const filesBefore = filesOf(before)
  for (const file of fontFiles(dir)) {
    if (filesBefore.has(file) && !filesAfter.has(file)) rmSync(join(dir, 'fonts', file))
  }
}
