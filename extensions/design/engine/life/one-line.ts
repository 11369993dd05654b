/** A text in one line, and no more than its first characters. */
export function oneLine(text: string, most: number): string {
  const line = text.replace(/\s+/g, ' ').trim()
  // Half of a character that takes two places would show as a box.
  return line.length > most ? line.slice(0, most).replace(/[\uD800-\uDBFF]$/, '') : line
}
