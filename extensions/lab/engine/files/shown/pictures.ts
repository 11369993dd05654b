import { notBuilt } from '../../not-built.ts'
import type { MadeFile } from '../../types/files.ts'

/** Writes a drawing as a PNG (in Base64) and an SVG beside it. */
export async function keepPictures(
  path: string,
  png: string,
  svg: string,
): Promise<{ made: MadeFile[]; line: string }> {
  return notBuilt('a drawing’s pictures', path, png, svg)
}
