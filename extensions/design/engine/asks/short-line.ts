import { oneLine } from '../life/one-line.ts'

/** A text in one line; one of more than `most` characters ends two earlier, in “…”. */
export function shortLine(text: string, most: number): string {
  const line = oneLine(text, text.length)
  return line.length > most ? `${oneLine(line, most - 2)}…` : line
}
