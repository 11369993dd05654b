/** The words in one line of at most `most` characters, cut at a blank when one stands in their second half. */
export function short(words: string, most = 200): string {
  const whole = words.replace(/\s+/g, ' ').trim()
  if (whole.length <= most) return whole
  const start = whole.slice(0, most - 1)
  const blank = start.lastIndexOf(' ')
  const cut = blank >= most / 2 ? start.slice(0, blank) : start
  // Half of an emoji may stand at the cut.
  return `${cut.replace(/[\ud800-\udbff]$/, '').replace(/[\s,.;:!?–—-]+$/, '')}…`
}
