import { present } from '#packages/contracts'

/** What a line of npm’s tells the person; undefined for one that tells them nothing. */
export function wordsOfNpm(line: string): string | undefined {
  const text = line.trim()
  const [, file, ms] = /^npm http fetch GET [23]\d\d \S*\/-\/(\S+)\.tgz (\d+)ms/.exec(text) ?? []
  if (file) return `Got ${packageIn(file)}${timeOf(Number(ms))}`
  if (/^npm (http |warn install-scripts\b)/.test(text)) return undefined
  return text || undefined
}

/** "claude-code-2.1.294" is "claude-code 2.1.294". */
function packageIn(file: string): string {
  return file.replace(/^(.+)-(\d+\.\d+\.\d+.*)$/, '$1 $2')
}

function timeOf(ms: number): string {
  return ms >= 1_000 ? ` · ${(ms / 1_000).toFixed(1)} s` : ''
}

/** Why npm stopped, from all that it printed. */
export function npmRefusal(
  lines: readonly string[],
  code: number | null,
): { line: string; detail?: string } {
  const errors = lines
    .filter(
      (line) => /^npm (error|ERR!)/.test(line) && !/complete log of this run|_logs\//.test(line),
    )
    .map((line) => line.replace(/^npm (error|ERR!)\s*/, ''))
    .filter(Boolean)
  // These name the circumstances; the words for people stand between them.
  const reason = errors.find(
    (error) => !/^(code|syscall|errno|path|dest|signal|command|cwd)\b/.test(error),
  )
  const exit = code === null ? '' : ` (exit ${code})`
  return present({
    line: reason ?? errors[0] ?? lines.at(-1) ?? `npm stopped${exit} and said nothing.`,
    detail: errors.length > 1 ? errors.join('\n') : undefined,
  })
}
