/** The first so many letters, with a mark where more followed. */
export function clipped(text: string, most: number): string {
  // Half of a character that takes two places would show as a box.
  return text.length > most ? `${text.slice(0, most).replace(/[\uD800-\uDBFF]$/, '')}…` : text
}
