/** Nobody’s error says more in one line. */
const LONGEST = 4000

const NAMES: [RegExp, string][] = [
  [/^\s*error:/i, ''],
  // One kind of quotes after the other: an apostrophe opens nothing within other quotes.
  [/“[^”]*”/g, '“…”'],
  [/"[^"]*"/g, '“…”'],
  [/‘[^’]*’/g, '“…”'],
  [/'[^'\s][^']*'/g, '“…”'],
  [/https?:\/\/\S*/g, '…'],
  // A path of two names or more: /tmp alone may be a word with a slash before it.
  [/(?:~|\.{1,2})?(?:\/[\p{L}\p{N}_.@-]+){2,}/gu, '…'],
  // Ids, such as run-8f3a2b91c0 and 0123abcd9876.
  [/\b[a-z]+[-_][a-z0-9]{6,}\b/gi, '…'],
  [/\b[0-9a-f]{8,}\b/gi, '…'],
  [/\d+(?:[.,]\d+)*/g, 'N'],
  [/\s+/g, ' '],
]

/**
 * What an error’s first line says but for its names, numbers and places, so that failures of one
 * kind count together.
 */
export function shapeOf(error: string): string {
  const line = (/\S.*/.exec(error)?.[0] ?? '').slice(0, LONGEST)
  return NAMES.reduce((text, [name, word]) => text.replace(name, word), line).trim()
}
