/**
 * The words alone of a piece of Markdown that was cut to one line, which may have lost one of two
 * marks. What code has stays: `2**3`.
 */
export function withoutMarks(piece: string): string {
  return piece
    .replace(/(^…?|\s)#{1,6}\s+/g, '$1')
    .replace(/!?\[([^\]]*)\]\([^)\s]*\)/g, '$1')
    .replace(/(?<![\p{L}\p{N}/*])\*\*(?=[^\s*/])|(?<=[^\s*/])\*\*(?![\p{L}\p{N}/*])/gu, '')
    .replaceAll('`', '')
}
