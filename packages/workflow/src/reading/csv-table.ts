import { csvRecords } from '#packages/contracts'
import type { OutputTable } from '../types.ts'
import { TABLE_ROWS } from './table-of.ts'

/** The table in a step’s text, and the words above it; undefined when the text holds none. */
export function csvTable(text: string): { said: string; table: OutputTable } | undefined {
  const lines = text.split('\n')
  const marker = lines.findIndex((line) => /^items \(\d+, as csv\):$/.test(line))
  const header = lines[marker + 1]
  if (marker < 0 || header === undefined) return undefined
  const rows = lines
    .slice(marker + 2)
    .filter((line) => line !== '' && !line.startsWith('(columns empty'))
  return {
    said: lines.slice(0, marker).join('\n').trim(),
    table: {
      columns: cellsOf(header),
      rows: rows
        .slice(0, TABLE_ROWS)
        .map((row) => cellsOf(row).map((cell) => cell.replaceAll('\\n', '\n'))),
      more: Math.max(0, rows.length - TABLE_ROWS),
    },
  }
}

function cellsOf(line: string): string[] {
  return csvRecords(line)[0] ?? ['']
}
