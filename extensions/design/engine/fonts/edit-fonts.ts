import type { FontsPair } from '../types/folder.ts'

/** Puts dropped font files into `fonts/`, where the next sync takes them in; answers their paths. */
export function addFontFiles(
  _folder: string,
  _files: { name: string; bytes: Uint8Array }[],
): string[] {
  throw new Error('not here yet')
}

/** Answers the removed files’ paths. */
export function removeFamily(_folder: string, _pair: FontsPair, _family: string): string[] {
  throw new Error('not here yet')
}

/** Answers the added files’ paths; none when the design has the family already. */
export function addShipped(_folder: string, _pair: FontsPair, _family: string): string[] {
  throw new Error('not here yet')
}
