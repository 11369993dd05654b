import type { Span } from '../../types/terminal.ts'

/*
 * psql prints the control letters of a text as they are. A terminal heeds them: a tab would become blanks,
 * and one row could hide all others or take the screen for good. So they are letters like others until the
 * answer is read: the 32 that Unicode leaves to programs stand in for them.
 * https://www.unicode.org/faq/private_use.html#nonchar1
 */

const STAND_INS = 0xfdd0
/** Readline prints the first once a line was typed, the second before a prompt. */
const BEGIN = '\x1b[?2004l\r'
const END = '\x1b[?2004h'

/** Puts the stand-ins into a program’s answers, as it prints them. */
export function plainLetters() {
  let isAnswer = false
  /** A line end may have come in half. */
  let rest = ''
  return (chunk: string): string => {
    let text = rest + chunk
    rest = ''
    let before = ''
    if (!isAnswer) {
      const begin = text.indexOf(BEGIN)
      if (begin < 0) return text
      before = text.slice(0, begin + BEGIN.length)
      text = text.slice(before.length)
      isAnswer = true
    }
    // A row may hold it too, but a prompt has the last line.
    const end = text.indexOf(END, text.lastIndexOf('\n') + 1)
    if (end >= 0) {
      isAnswer = false
      return before + standIns(text.slice(0, end)) + text.slice(end)
    }
    if (text.endsWith('\r')) {
      rest = '\r'
      text = text.slice(0, -1)
    }
    return before + standIns(text)
  }
}

/** The letters that were printed. */
export function printedLetters(text: string): string {
  return text.replace(STOOD_IN, (letter) => String.fromCharCode(codeOf(letter)))
}

/** A line as a card draws it, with a picture for each such letter. */
export function drawnLetters(line: Span[]): Span[] {
  return line.map((span) => ({
    ...span,
    t: span.t.replace(STOOD_IN, (letter) => {
      const code = codeOf(letter)
      return code === 9 ? '    ' : String.fromCharCode(0x2400 + code)
    }),
  }))
}

const STOOD_IN = /[\ufdd0-\ufdef]/g
// biome-ignore lint/suspicious/noControlCharactersInRegex: all but a terminal’s line ends
const CONTROLS = /\r(?!\n)|[\0-\x09\x0b\x0c\x0e-\x1f]/g

function standIns(text: string) {
  return text.replace(CONTROLS, (letter) => String.fromCharCode(STAND_INS + letter.charCodeAt(0)))
}

const codeOf = (letter: string) => letter.charCodeAt(0) - STAND_INS
