/** How many lines the window is shown. */
const MOST_LINES = 200

/**
 * What a program prints for a person at a terminal, as lines. A lone carriage return starts its line
 * over: that is how progress is redrawn.
 */
export function importOutput() {
  const ended: string[] = []
  let whole = ''
  /** A carriage return at its end may still turn out to belong to a line feed. */
  let underWay = ''

  return {
    take(text: string) {
      whole += text
      const lines = (underWay + text).split('\n')
      const last = lines.pop() ?? ''
      underWay = last.slice(last.lastIndexOf('\r', last.length - 2) + 1)
      ended.push(...lines.flatMap(shown))
      ended.splice(0, ended.length - MOST_LINES)
    },
    /** The latest, the one under way last. */
    lines: (): string[] => [...ended, ...shown(underWay)].slice(-MOST_LINES),
    whole: () => whole,
  }
}

/** What a terminal shows of a line in the end; nothing of a blank one. */
function shown(line: string): string[] {
  const text = line.replace(/\r$/, '')
  const last = text.slice(text.lastIndexOf('\r') + 1).trimEnd()
  return last ? [last] : []
}
