import { runName } from '../places/records.ts'

/** A fork’s `question.md`, made from the source’s; with a title of its own, else with that one’s. */
export function forkedQuestion(text: string, from: string, after?: number, title?: string): string {
  const lines = text
    .trimEnd()
    .split(/\r?\n/)
    .filter((line) => !/^forked from:/i.test(line))
  if (title !== undefined) {
    const heading = lines.findIndex((line) => /^#\s/.test(line))
    if (heading < 0) lines.unshift(`# ${title}`, '')
    else lines[heading] = `# ${title}`
  }
  const last = lines.at(-1) ?? ''
  if (last.trim() && !last.startsWith('Data:')) lines.push('')
  lines.push(`Forked from: ${from}${after === undefined ? '' : `, after run ${runName(after)}`}`)
  return `${lines.join('\n')}\n`
}
