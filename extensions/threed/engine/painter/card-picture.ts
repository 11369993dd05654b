import { notBuilt } from '../not-built.ts'

/** Draws the picture that a model is listed by; false where there is no painter. */
export async function cardPicture(id: string): Promise<boolean> {
  return notBuilt('cardPicture', id)
}
