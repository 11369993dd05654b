import { notBuilt } from '../engine/not-built.ts'
import type { Eyes } from '../engine/types/eyes.ts'

/** An extension as the engine reads it, with all that is to be mended, in lines. */
export async function readBack(folder: string): Promise<string> {
  return (await readBackSeen(folder)).text
}

/** The same with the turn’s picture, when the model is shown pictures. */
export async function readBackSeen(
  folder: string,
  eyes?: Eyes,
): Promise<{ text: string; pictures: string[] }> {
  return notBuilt('readBackSeen', folder, eyes)
}
