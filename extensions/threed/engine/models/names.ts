import { notBuilt } from '../not-built.ts'

/** The name of a model made from words: “a red chair with curved legs” is “Red chair”. */
export function nameFrom(words: string): string {
  return notBuilt('nameFrom', words)
}

/** The name of a model made from a photo: the Library’s title of it, else its file’s name. */
export async function nameOfPhoto(path: string): Promise<string> {
  return notBuilt('nameOfPhoto', path)
}
