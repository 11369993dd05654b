import { notHereYet } from '../not-here-yet.ts'

/** The small picture of what an item carries, at its position from 0. */
export function carriedPicture(
  _id: string,
  _position: number,
): Promise<{ bytes: Uint8Array; type: string } | undefined> {
  return notHereYet('carriedPicture')
}
