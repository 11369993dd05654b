/** Answers the line of a place, from 1. Quick as long as the places asked for come in order. */
export function lineCounter(text: string): (at: number) => number {
  let line = 1
  let counted = 0
  return (at) => {
    if (at < counted) [line, counted] = [1, 0]
    for (let end = text.indexOf('\n', counted); end >= 0 && end < at; ) {
      line++
      counted = end + 1
      end = text.indexOf('\n', counted)
    }
    return line
  }
}
