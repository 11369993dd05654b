import { z } from 'zod'
import { badInput, parseJson } from '#packages/contracts'

/** A text, or its lines, each with its own end: https://nbformat.readthedocs.io/en/latest/format_description.html */
const text = z
  .union([z.string(), z.array(z.string()).transform((lines) => lines.join(''))])
  .catch('')

const NO_DATA = { 'image/png': '', 'text/html': '', 'text/plain': '' }

const OUTPUT = z
  .object({
    output_type: text,
    text,
    data: z.object({ 'image/png': text, 'text/html': text, 'text/plain': text }).catch(NO_DATA),
  })
  .catch({ output_type: '', text: '', data: NO_DATA })
export type NotebookOutput = z.infer<typeof OUTPUT>

const CELL = z
  .object({
    cell_type: text,
    source: text,
    outputs: z.array(OUTPUT).catch([]),
  })
  .catch({ cell_type: '', source: '', outputs: [] })
export type NotebookCell = z.infer<typeof CELL>

/** The cells of a notebook’s file. What is missing or odd in one is empty. */
export function readNotebook(json: string, name: string): NotebookCell[] {
  // Windows’ own editors begin a file with a byte order mark.
  const notebook = parseJson(json.replace(/^\uFEFF/, ''))
  if (notebook === undefined) throw badInput(`${name} can’t be imported: it isn’t JSON.`)
  const answer = z.object({ cells: z.array(CELL) }).safeParse(notebook)
  if (!answer.success) throw badInput(`${name} has no cells.`)
  return answer.data.cells
}
