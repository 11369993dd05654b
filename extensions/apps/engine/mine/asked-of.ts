const MOST = 140

/** The first line of the words that an extension was asked for with; undefined for none. */
export function askedOf(words: string): string | undefined {
  const [first = ''] = words.trim().split('\n', 1)
  const line = first.trim()
  return line.length > MOST ? `${line.slice(0, MOST - 1).trimEnd()}…` : line || undefined
}
