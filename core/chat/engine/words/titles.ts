import { short } from '#packages/engine'

/** The most characters of a title. */
export const TITLE = 60

/** The words in one line, which is what a title is made of. */
export function folded(words: string): string {
  return words.replace(/\s+/g, ' ').trim()
}

/** The words as lists show them. */
export function titleOf(words: string, most = TITLE): string {
  return short(words, most) || 'New chat'
}
