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

/** Whether every word stands somewhere in the text, which is made only when there are words. */
export function holdsAll(words: string[], text: () => string): boolean {
  if (words.length === 0) return true
  const all = text()
  return words.every((word) => all.includes(word))
}
