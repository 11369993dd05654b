/** One line of at most `most` characters. */
export function short(text: string, most = 120): string {
  const line = text.replace(/\s+/g, ' ').trim()
  return line.length > most ? `${line.slice(0, most - 1)}…` : line
}

/** A longer text keeps its first quarter and its last three, with “…” on a line between them. */
export function kept(text: string, most = 8_000): string {
  if (text.length <= most) return text
  return `${text.slice(0, most / 4)}\n…\n${text.slice(-(most * 3) / 4)}`
}

/** The words with the paths that go with them. */
export function withPaths(words: string, paths: readonly string[] = []): string {
  if (paths.length === 0) return words
  return [words, '', 'Attached:', ...paths.map((path) => `- ${path}`)].join('\n')
}
