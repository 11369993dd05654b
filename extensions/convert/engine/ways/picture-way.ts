import { notBuilt } from '../state/not-built.ts'

/** The program that makes one kind of picture from another; undefined where none does. */
export async function pictureWay(
  from: string,
  to: string,
  pages = 1,
): Promise<'imaging' | 'sips' | 'magick' | undefined> {
  return notBuilt('pictureWay', from, to, pages)
}
