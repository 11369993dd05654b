import { cellOf, columnsOf, isEmpty } from '../run/text.ts'
import type { OutputTable } from '../types.ts'

/** The most rows that a table shows. */
export const TABLE_ROWS = 50

/** Records as a table; `more` is how many the run already left out. */
export function tableOf(items: readonly Record<string, unknown>[], more: number): OutputTable {
  const { columns } = columnsOf(items)
  return {
    columns,
    rows: items.slice(0, TABLE_ROWS).map((item) => columns.map((name) => cell(cellOf(item, name)))),
    more: Math.max(0, items.length - TABLE_ROWS) + more,
  }
}

/** A value in its cell or field. */
export function cell(value: unknown): string {
  if (isEmpty(value)) return ''
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}
