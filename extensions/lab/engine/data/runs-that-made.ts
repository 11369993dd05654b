import { recordsOf } from '../places/records.ts'

/**
 * Tells of a file or folder of the place the newest run that wrote it, or something in it. The records
 * are read once, for as many paths as one likes.
 */
export function runsThatMade(pile: string): (path: string) => number | undefined {
  const newest = new Map<string, number>()
  for (const { n, changed } of recordsOf(pile)) {
    for (const path of changed) {
      const words = path.split('/')
      for (const end of words.keys()) {
        newest.set(words.slice(0, end + 1).join('/'), n)
      }
    }
  }
  return (path) => newest.get(path)
}
