/** A title is often the text’s first sentence, or its beginning: nothing is told twice. */
export function lineAfter(title: string, text: string): string {
  const line = text.replace(/\s+/g, ' ').trim()
  if (line.startsWith(title)) return line.slice(title.length).trim()
  const begun = title.replace(/…$/, '')
  return begun !== title && line.startsWith(begun) ? `…${line.slice(begun.length)}` : line
}
