/**
 * Markdown that is still being written, without the marks whose end hasn’t come: a reader would see
 * stars and brackets that turn into something else a moment later.
 */
export function withoutHalfMarks(text: string): string {
  const start = text.lastIndexOf('\n') + 1
  const last = text.slice(start)
  // "Three ways:" above a first "-" would be a heading for a moment.
  if (/^\s*(?:[-=*+#>|~`_:\s]+|\d+[.)]?)$/.test(last)) return text.slice(0, Math.max(start - 1, 0))
  return text.slice(0, start) + closed(last.trimEnd())
}

/** One line with its last marks closed. */
function closed(line: string): string {
  const plain = line.replace(/`[^`]+`/g, '')
  if (plain.includes('`')) return line.endsWith('`') ? line.slice(0, -1) : `${line}\``
  const unlinked = line
    .replace(/!\[[^\]]*(?:\]\([^)]*)?$/, '')
    .replace(/\[([^\]]*)(?:\]\([^)]*)?$/, '$1')
  if (unlinked !== line) return closed(unlinked)
  for (const mark of ['**', '~~']) {
    if (plain.split(mark).length % 2 === 1) continue
    return line.endsWith(mark) ? line.slice(0, -mark.length) : line + mark
  }
  return line
}
