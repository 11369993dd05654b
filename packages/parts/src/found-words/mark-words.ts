export interface WordsPart {
  text: string
  marked: boolean
}

/**
 * A text in parts: what stands in it of the query’s words, in any case, and what stands between.
 * Words may overlap, as "tea" and "eat" in "teat".
 */
export function markWords(text: string, query: string): WordsPart[] {
  const marks = query
    .split(/\s+/)
    .filter(Boolean)
    .flatMap((word) => placesOf(word, text))
    .sort((one, other) => one.from - other.from)

  const parts: WordsPart[] = []
  let end = 0
  for (const { from, to } of marks) {
    if (to <= end) continue
    const last = parts.at(-1)
    if (from <= end && last?.marked) last.text += text.slice(end, to)
    else {
      if (from > end) parts.push({ text: text.slice(end, from), marked: false })
      parts.push({ text: text.slice(from, to), marked: true })
    }
    end = to
  }
  if (end < text.length) parts.push({ text: text.slice(end), marked: false })
  return parts
}

function placesOf(word: string, text: string) {
  const literal = word.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')
  // Looked ahead for, so that it is seen where it overlaps itself too.
  const places = text.matchAll(new RegExp(`(?=(${literal}))`, 'giu'))
  return Array.from(places, ({ index, 1: match = '' }) => ({
    from: index,
    to: index + match.length,
  }))
}
