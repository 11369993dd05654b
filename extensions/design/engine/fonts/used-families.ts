import type { FontFamily, SourceText } from '../types/folder.ts'

/** The families that sources name, in the order first met and as written. */
export function usedFamilies(_files: SourceText[]): string[] {
  throw new Error('not here yet')
}

/** The families in one CSS value: a list of families, a `font` shorthand or a type role. */
export function familiesIn(_value: string): string[] {
  throw new Error('not here yet')
}

/** Those of the names that the design can’t load. */
export function unknownFamilies(_used: string[], _families: FontFamily[]): string[] {
  throw new Error('not here yet')
}
