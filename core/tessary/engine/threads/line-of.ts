/** The first line of a text as a phone shows it: without marks, cut at a whole word. */
export function lineOf(text: string, most = 140): string {
  for (const line of text.replace(/```[\s\S]*?```/g, ' ').split(/\r?\n/)) {
    const plain = line
      .replace(/^\s*(?:#+|[>*+-]|\d+[.)])\s+/, '')
      .replace(/\*\*|__|`/g, '')
      .trim()
    if (plain) return plain.length > most ? `${cutAtWord(plain, most - 1)}…` : plain
  }
  return ''
}

function cutAtWord(line: string, most: number): string {
  return line.slice(0, most).replace(/\s+\S*$/, '')
}
