const LETTERS: Record<string, string | undefined> = {
  n: '\n',
  r: '\r',
  t: '\t',
  a: '\u0007',
  b: '\b',
}

/** The text of a line that is one string as redis-cli quotes it; undefined for any other line. */
export function redisString(line: string): string | undefined {
  const inner = line.slice(1, -1)
  const isQuoted = line.length > 1 && line.startsWith('"') && line.endsWith('"')
  if (!isQuoted || /["\\]/.test(inner.replace(/\\[\s\S]/g, ''))) return undefined
  if (!inner.includes('\\')) return inner
  // An escape stands for a byte, and several may be one letter: each character here is one byte.
  const bytes = Buffer.from(inner)
    .toString('latin1')
    .replace(/\\(?:x([0-9a-fA-F]{2})|([\s\S]))/g, (_, code?: string, letter = '') =>
      code ? String.fromCharCode(Number.parseInt(code, 16)) : (LETTERS[letter] ?? letter),
    )
  return Buffer.from(bytes, 'latin1').toString()
}
