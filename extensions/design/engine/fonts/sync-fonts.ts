import type { FontFamily, FontsPair } from '../types/folder.ts'

/** Brings `fonts/`, the list of families, `src/fonts.css` and `.design/fonts.txt` in line. */
export function syncFonts(_folder: string, _pair: FontsPair): FontFamily[] {
  throw new Error('not here yet')
}
