import { csvRows, isRecord, parseJson } from '#packages/contracts'

export type KeptRow = Record<string, unknown>

/** The rows that a kept function’s program gave back: in its file, else in what it printed. */
export function rowsOf(out: string | undefined, printed: string): KeptRow[] {
  const text = printed.trim()
  const last = text.split('\n').findLast((line) => /^\s*[[{]/.test(line))
  return rowsIn(out) ?? rowsIn(text) ?? rowsIn(last) ?? csvRows(text)
}

/** The rows of a JSON text: a list, or an object’s `rows`. */
function rowsIn(text: string | undefined): KeptRow[] | undefined {
  const value = text ? parseJson(text) : undefined
  const rows = isRecord(value) ? value.rows : value
  if (!Array.isArray(rows)) return undefined
  return rows.map((row: unknown) => (isRecord(row) ? row : { value: row }))
}
