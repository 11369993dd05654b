/** A key as two people compare it. */
export interface KeyMarks {
  /** Two marks, each of 64 fields row by row; a field is the place of its grey in `GREYS`. */
  marks: [number[], number[]]
  /** The same bits for whoever can’t see them: 16 groups of four letters. */
  letters: string[]
}

/** The same in every look and theme, or two people would see two pictures of one key. */
export const GREYS = ['#f4f4f4', '#b4b4b4', '#6c6c6c', '#1c1c1c']

/** Sixteen letters that sound unlike each other when they are read out. */
const LETTERS = 'ABFHJKLMOQRUWXYZ'

/**
 * All 256 bits of the SHA-256 of a key, or of a device’s id. Two people, or two devices, hold what
 * it makes beside each other, each with a version of its own: so nothing in this file ever changes.
 */
export async function keyMarks(key: string): Promise<KeyMarks> {
  const hash = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(key))
  const bytes = [...new Uint8Array(hash)]
  const fields = bytes.flatMap((byte) => [byte >> 6, (byte >> 4) & 3, (byte >> 2) & 3, byte & 3])
  const letters = bytes.map((byte) => `${LETTERS[byte >> 4]}${LETTERS[byte & 15]}`).join('')
  return {
    marks: [fields.slice(0, 64), fields.slice(64)],
    letters: letters.match(/.{4}/g) ?? [],
  }
}
