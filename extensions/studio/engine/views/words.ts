/*
 * How the searches compare words. An "é" from a Mac’s file name may be two letters, and a typed one is
 * one: both sides are brought to the same form.
 */

/** The words that somebody typed. */
export function wordsIn(typed = ''): string[] {
  return searchable([typed]).split(/\s+/).filter(Boolean)
}

/** One text to look for words in; what is absent is left out. */
export function searchable(parts: (string | undefined)[]): string {
  return parts.filter(Boolean).join(' ').normalize().toLowerCase()
}

export function holdsAll(text: string, words: string[]): boolean {
  return words.every((word) => text.includes(word))
}
