import { upperFirst } from '#packages/contracts'

/** How a drawer says that it is done, and that it was the drawer who did it. */
const OPENING = /^(?:(?:done|okay|sure)(?![\p{L}\p{N}-])[\s.!,:]*)?(?:i(?:['’]ve| have)?\s+)?/iu
/** Where a sentence goes on to how and why. */
const ASIDE = / [—–-] |; |: | with | using | so that | which | where /
const MOST = 90

/** One line of what a drawer said, for a version; `fallback` when its words make none. */
export function lineFrom(said: string, fallback: string): string {
  const [sentence = ''] = withoutMarks(said)
    .replace(/\s+/g, ' ')
    .trim()
    .split(/(?<=[.!?]) /)
  let line = sentence
    .replace(OPENING, '')
    .replace(/[.!:]+$/, '')
    .trim()
  if (line.length > MOST) line = line.split(ASIDE)[0]?.trim().replace(/,$/, '') ?? ''

  const isPlain = line.split(' ').length >= 3 && line.length <= MOST && !namesFile(line)
  return upperFirst(isPlain ? line : fallback)
}

/** Markdown’s words alone. A backquote stays: it says that a file is named. */
export function withoutMarks(text: string) {
  return text
    .replace(/^\s*(?:#{1,6}|[-*+>]|\d+[.)])\s+/gm, '')
    .replace(/!?\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/(?<![\p{L}\p{N}])(\*{1,3}|_{1,3}|~~)(?=\S)(.+?)(?<=\S)\1(?![\p{L}\p{N}])/gu, '$2')
}

function namesFile(line: string) {
  return /\.(?:tsx|css)\b|src\/|`/.test(line)
}
