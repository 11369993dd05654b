/** What takes the place of a stretch of text; nothing when `text` is absent. */
export interface Edit {
  start: number
  end: number
  text?: string
}

/** The text with these edits. One that begins inside another is passed over. */
export function edited(text: string, edits: Edit[]): string {
  const parts: string[] = []
  let at = 0
  for (const edit of [...edits].sort((a, b) => a.start - b.start || b.end - a.end)) {
    if (edit.start < at) continue
    parts.push(text.slice(at, edit.start), edit.text ?? '')
    at = edit.end
  }
  return parts.join('') + text.slice(at)
}

/** The edit that takes an attribute out, with the blank before it. */
export function withoutAttribute(
  text: string,
  { start, end }: { start: number; end: number },
): Edit {
  const blanks = /\s*$/.exec(text.slice(Math.max(0, start - 100), start))?.[0].length ?? 0
  const parted = /[\s/>]/.test(text[end] ?? '')
  // `a="1"onclick="x"b="2"` would leave one word, `<svg/onload=x>` an element without content.
  return parted && blanks > 0 ? { start: start - blanks, end } : { start, end, text: ' ' }
}

/** Text as it stands in markup, between tags or in double quotes. */
export function escaped(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
}
