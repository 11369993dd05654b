/** The most characters of a title. */
export const TITLE = 60

/** The words in one line, which is what a title is made of. */
export function folded(words: string): string {
  return words.replace(/\s+/g, ' ').trim()
}

/** The words as lists show them: cut at a blank when one stands in their second half. */
export function titleOf(words: string, most = TITLE): string {
  const whole = folded(words)
  if (!whole) return 'New chat'
  if (whole.length <= most) return whole
  const start = whole.slice(0, most - 1)
  const blank = start.lastIndexOf(' ')
  const cut = blank >= most / 2 ? start.slice(0, blank) : start
  // Half of an emoji may stand at the cut.
  return `${cut.replace(/[\ud800-\udbff]$/, '').replace(/[\s,.;:!?–—-]+$/, '')}…`
}
