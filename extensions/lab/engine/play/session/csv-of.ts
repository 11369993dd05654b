import type { AnswerCell, WholeAnswer } from '../../types/answers.ts'

/** An answer as a CSV file, with its columns’ names. A null is an empty field, an empty text is quoted. */
export function csvOf({ cols, rows }: Pick<WholeAnswer, 'cols' | 'rows'>): string {
  const records = [cols.map(({ name }) => name), ...rows]
  return records.map((record) => `${record.map(fieldOf).join(',')}\n`).join('')
}

function fieldOf(cell: AnswerCell): string {
  if (cell === null) return ''
  const text = String(cell)
  return text === '' || /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}
