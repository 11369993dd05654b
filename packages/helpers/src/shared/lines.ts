import { StringDecoder } from 'node:string_decoder'

/** Characters. A program that never ends its line must not fill the engine’s memory. */
const LONGEST = 2 ** 27

/**
 * Cuts a program’s output into lines as it comes. A line may hold megabytes and its pieces end
 * anywhere, also inside a character; they are joined once, at the line’s end. One without an end is
 * dropped.
 */
export function lineSplitter(onLine: (line: string) => void) {
  const decoder = new StringDecoder('utf8')
  let pieces: string[] = []
  let length = 0

  function add(piece: string) {
    length += piece.length
    if (length > LONGEST) pieces = []
    else if (piece) pieces.push(piece)
  }

  function tell() {
    const [line, isWhole] = [pieces.join(''), length <= LONGEST]
    pieces = []
    length = 0
    if (isWhole) onLine(line.endsWith('\r') ? line.slice(0, -1) : line)
  }

  function take(text: string) {
    let from = 0
    for (let end = text.indexOf('\n'); end >= 0; end = text.indexOf('\n', from)) {
      add(text.slice(from, end))
      from = end + 1
      tell()
    }
    add(text.slice(from))
  }

  return {
    take: (chunk: Buffer) => take(decoder.write(chunk)),
    /** What is left is a line too. */
    end() {
      take(decoder.end())
      if (length > 0) tell()
    },
  }
}

/** Characters of an unfinished line that are kept: it is read again with each piece that comes. */
const LONGEST_PROMPT = 10_000
// biome-ignore lint/suspicious/noControlCharactersInRegex: escape sequences begin with one
const ESCAPES = /\x1b\[[\d;?]*[A-Za-z]/g

/**
 * Cuts what a program prints for a person at a terminal, such as a sign-in: without colours, blank
 * lines and blanks around. A line also ends where the program goes back to its start. With
 * `prompts` an unfinished line that ends as a question does is told at once, since the program
 * waits there for an answer.
 */
export function terminalLines(onLine: (line: string) => void, { prompts = false } = {}) {
  const decoder = new StringDecoder('utf8')
  let rest = ''
  const tell = (line: string) => {
    if (line.trim()) onLine(line.trim())
  }

  function take(text: string) {
    const lines = (rest + text).replace(ESCAPES, '').split(/\r\n|\n|\r(?!$)/)
    rest = lines.pop()?.slice(-LONGEST_PROMPT) ?? ''
    lines.forEach(tell)
    // An address that came in two pieces may end like a question too.
    if (!prompts || !/[>:?]\s*$/.test(rest) || /https?:\S*$/.test(rest)) return
    const question = rest
    rest = ''
    tell(question)
  }

  return {
    take: (chunk: Buffer) => take(decoder.write(chunk)),
    end() {
      const last = (rest + decoder.end()).replace(ESCAPES, '')
      rest = ''
      tell(last)
    },
  }
}
