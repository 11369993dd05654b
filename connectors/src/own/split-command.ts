/** The words of a command line. Quotes hold words together; there are no escapes. */
export function splitCommand(line: string): string[] {
  const words: string[] = []
  let word = ''
  /** Quotes alone make a word too, an empty one. */
  let quoted = false
  let quote: string | undefined

  const end = () => {
    if (word || quoted) words.push(word)
    word = ''
    quoted = false
  }
  for (const letter of line) {
    if (quote) {
      if (letter === quote) quote = undefined
      else word += letter
    } else if (letter === '"' || letter === "'") {
      quote = letter
      quoted = true
    } else if (/\s/.test(letter)) end()
    else word += letter
  }
  end()
  return words
}
