/** At most so many characters, the last one an ellipsis where the text goes on. */
export function clip(text: string, most: number): string {
  if (text.length <= most) return text
  // Half of a character that takes two places would show as a box.
  return `${text.slice(0, most - 1).replace(/[\uD800-\uDBFF]$/, '')}…`
}
