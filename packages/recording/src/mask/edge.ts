/*
 * Where a value may begin and end: "Ada" is no part of "Adamant". In a link and in JSON text the
 * character before it may be an escape, whose last letter or digit is no part of a word.
 */

const LETTER = '[\\p{L}\\p{N}_]'
const ESCAPE = '%[\\da-f]{2}|\\\\[bfnrt]|\\\\u[\\da-f]{4}'

/** Lets some through that aren’t edges: `escapedEdge` decides. */
export const EDGE_BEFORE = `(?:(?<!${LETTER})|(?<=${ESCAPE}))`
export const EDGE_AFTER = `(?!${LETTER})`

/** An edge is seen by so many letters before it: twelve escaped bytes. */
export const LOOKED_BACK = 36

const WORD_END = new RegExp(`${LETTER}$`, 'u')

/** Whether a value at this place begins a word. */
export function escapedEdge(text: string, at: number): boolean {
  const before = text.slice(Math.max(0, at - LOOKED_BACK), at)
  // The "n" of a "\n" belongs to no value.
  if (before.endsWith('\\') && /[bfnrtu]/.test(text.charAt(at))) return false
  return !WORD_END.test(before) || endsInEscapedMark(before)
}

function endsInEscapedMark(text: string): boolean {
  const [bytes] = /(?:%[\da-f]{2})+$/i.exec(text) ?? []
  if (bytes) return !WORD_END.test(Buffer.from(bytes.replaceAll('%', ''), 'hex').toString())
  const mark = /\\(?:[bfnrt]|u([\da-fA-F]{4}))$/.exec(text)
  if (!mark) return false
  const [, code] = mark
  return !code || !WORD_END.test(String.fromCharCode(Number.parseInt(code, 16)))
}
