import type { FontFamily, FontsPair } from '../types/folder.ts'

/** Brings the design’s fonts in line with its sources; answers its families. */
export function writeFonts(_dir: string): FontFamily[] {
  throw new Error('not here yet')
}

/** How the font operations reach the `fonts` and the sources of a design. */
export function fontsPair(_dir: string): FontsPair {
  throw new Error('not here yet')
}
