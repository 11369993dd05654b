import { notBuilt } from '../not-built.ts'
import type { DrawnPicture, PictureMaker } from '../types/makers.ts'

/** Draws the picture that a model is made from. */
export async function drawPicture(
  key: string,
  prompt: string,
  options: { signal: AbortSignal; by: PictureMaker },
): Promise<DrawnPicture> {
  return notBuilt('drawPicture', key, prompt, options)
}
