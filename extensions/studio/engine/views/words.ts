/*
 * How the searches compare words. An "é" from a Mac’s file name may be two letters, and a typed one is
 * one; a Japanese keyboard writes "２０２４": both sides are brought to the same form.
 */

/** The words that somebody typed. */
export function wordsIn(typed = ''): string[] {
  return searchable([typed]).split(/\s+/).filter(Boolean)
}

/** One text to look for words in; what is absent is left out. */
export function searchable(parts: (string | undefined)[]): string {
  const text = parts.filter(Boolean).join(' ').normalize('NFKC').toLowerCase()
  // "İ" keeps its dot beside the "i", and "Σ" is another letter at a word’s end.
  return text.replaceAll('i\u0307', 'i').replaceAll('ς', 'σ')
}

export function holdsAll(text: string, words: string[]): boolean {
  return words.every((word) => text.includes(word))
}
