import { count, type LabCard } from '#packages/contracts'
import type { NotebookOutput } from './notebook.ts'
import { tableOfHtml } from './table-of-html.ts'

const MOST_LINES = 8
const MOST_LETTERS = 1200

interface CodeCell {
  /** Counted from 1 among those with code. */
  n: number
  /** Its file in the place. */
  file: string
  /** The notebook’s name. */
  notebook: string
}

/** What a notebook kept of an output, as a card: a picture (by its path in the place), a table, or words. */
export function outputCard(
  output: NotebookOutput,
  { n, file, notebook }: CodeCell,
  picture: string | undefined,
): LabCard | undefined {
  if (picture !== undefined) {
    return {
      kind: 'pictures',
      title: `What cell ${n} drew`,
      says: `saved in ${notebook}`,
      items: [{ file: picture, tags: [] }],
      made_by: file,
    }
  }
  const { output_type: type, text, data } = output
  const table = tableOfHtml(data['text/html'])
  if (table) {
    return {
      kind: 'table',
      title: `Cell ${n}’s table`,
      says: `as ${notebook} saved it`,
      columns: table.columns.map((name) => ({ name })),
      rows: table.rows,
      made_by: file,
    }
  }
  const printed = type === 'stream' ? text : data['text/plain']
  if (!printed.trim()) return undefined
  return { kind: 'words', title: `Cell ${n} printed`, text: fenced(printed) }
}

function fenced(printed: string): string {
  const lines = printed.replace(/\n$/, '').split('\n')
  const more = lines.length - MOST_LINES
  const first = lines.slice(0, MOST_LINES)
  if (more > 0) first.push(`… ${count(more, 'more line')}`)
  const text = first.join('\n').slice(0, MOST_LETTERS)
  // What was printed may hold a fence of its own.
  const longest = Math.max(2, ...[...text.matchAll(/`{3,}/g)].map(([fence]) => fence.length))
  const fence = '`'.repeat(longest + 1)
  return `${fence}\n${text}\n${fence}`
}
