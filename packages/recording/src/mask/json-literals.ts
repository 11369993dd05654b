import { DIGITS } from './phones.ts'

/** Swaps each text and number of a JSON text where it stands; all else stays as it was written. */
export function swapLiterals(json: string, swap: (text: string) => string): string {
  const literal = /"|-?\d[\d.eE+-]*/g
  let swapped = ''
  let done = 0
  for (let match = literal.exec(json); match; match = literal.exec(json)) {
    const end = match[0] === '"' ? textEnd(json, match.index) : literal.lastIndex
    swapped += json.slice(done, match.index) + swapLiteral(json.slice(match.index, end), swap)
    literal.lastIndex = end
    done = end
  }
  return swapped + json.slice(done)
}

function swapLiteral(literal: string, swap: (text: string) => string): string {
  // The digits of "1.7654321" are no id.
  if (!literal.startsWith('"')) return DIGITS.test(literal) ? swap(literal) : literal
  const text: string = JSON.parse(literal)
  const swapped = swap(text)
  return swapped === text ? literal : JSON.stringify(swapped)
}

/** By hand: a pattern would overflow at a text of some megabytes. */
function textEnd(json: string, start: number): number {
  let end = json.indexOf('"', start + 1)
  while (isEscaped(json, end)) end = json.indexOf('"', end + 1)
  return end + 1
}

function isEscaped(json: string, at: number): boolean {
  let backslashes = 0
  while (json[at - 1 - backslashes] === '\\') backslashes++
  return backslashes % 2 === 1
}
