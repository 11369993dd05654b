import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { readDesign, writeDesign } from '../folder/design-file.ts'
import { sourceFiles } from '../folder/sources.ts'
import type { FontFamily, FontsPair } from '../types/folder.ts'
import { syncFonts } from './sync-fonts.ts'

/** Brings the design’s fonts in line with its sources; answers its families. */
export function writeFonts(dir: string): FontFamily[] {
  return syncFonts(dir, fontsPair(dir))
}

/** How the font operations reach the `fonts` and the sources of a design. */
export function fontsPair(dir: string): FontsPair {
  return {
    read: () => readDesign(dir).fonts ?? [],
    write(families) {
      const fonts = families.length > 0 ? families : undefined
      writeDesign(dir, { ...readDesign(dir), fonts })
    },
    sources: () =>
      sourceFiles(dir)
        .filter((path) => /\.(?:css|tsx?)$/.test(path) && path !== 'src/fonts.css')
        .map((path) => ({ path, text: readFileSync(join(dir, path), 'utf8') })),
  }
}
