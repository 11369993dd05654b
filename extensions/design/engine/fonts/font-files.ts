import { join } from 'node:path'
import { fileStat, namesIn } from '../assets/asset-files.ts'

export const FONT_FILE = /\.(?:woff2|woff|ttf|otf)$/i

/** The names of the font files in a design’s `fonts/`, sorted. A link to nothing is none. */
export function fontFiles(folder: string): string[] {
  const fonts = join(folder, 'fonts')
  return namesIn(fonts).filter((name) => FONT_FILE.test(name) && fileStat(join(fonts, name)))
}
