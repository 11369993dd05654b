/** The marks of a longer line are left as they are: looking for their ends takes too long. */
const MOST_LETTERS = 4000

/**
 * Markdown that is still being written, without the marks whose end hasn’t come: a reader would see
 * stars and brackets that turn into something else a moment later.
 */
export function withoutHalfMarks(text: string): string {
  const fences = text.match(/^[ \t]*(?:```|~~~)/gm) ?? []
  if (fences.length % 2 === 1) return text.replace(/\n[ \t]*`{1,2}$/, '')
  const lines = text.trimEnd().split('\n')
  // A table is one from its third line on.
  const table = lines.findLastIndex((line) => !line.startsWith('|')) + 1
  if (lines.length - table <= 2) lines.splice(table)
  const last = lines.pop() ?? ''
  // "Three ways:" above a first "-" would be a heading.
  if (!/^(?:[-=*+#>|~`_:\s]+|\s*\d+[.)]?)$/.test(last)) lines.push(closed(last))
  return lines.join('\n')
}

/** One line with its last marks closed. */
function closed(line: string): string {
  if (line.length > MOST_LETTERS) return line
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
  return /(?:^|[\s(])\*[^*\s][^*]*$/.test(plain) ? `${line}*` : line
}
