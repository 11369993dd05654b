import { closingQuote } from '../play/answers/printed-csv.ts'
import type { AnswerCell } from '../types/answers.ts'

/*
 * psql prints a text’s letters as they are, and a terminal heeds them; null looks like an empty text. So
 * whole rows come as base64 of the text that PostgreSQL makes of a row, which tells these two apart:
 * https://www.postgresql.org/docs/current/rowtypes.html
 */

/** The query whose one column holds the rows of another one so. A column may have the row’s name: hence “.*”. */
export function asRecords(query: string): string {
  return `SELECT encode(convert_to((_row.*)::text, 'UTF8'), 'base64') AS record FROM (${query}) _row`
}

/** The values of such a row. */
export function recordValues(base64: string): AnswerCell[] {
  const text = Buffer.from(base64, 'base64').toString()
  const values: AnswerCell[] = []
  // Between "(" and ")".
  const last = text.length - 1
  for (let at = 1; at <= last; ) {
    if (text[at] === '"') {
      const end = closingQuote(text, at)
      if (end < 0) break
      values.push(
        text
          .slice(at + 1, end)
          .replaceAll('""', '"')
          .replaceAll('\\\\', '\\'),
      )
      at = end + 2
    } else {
      const comma = text.indexOf(',', at)
      const end = comma < 0 ? last : comma
      values.push(text.slice(at, end) || null)
      at = end + 1
    }
  }
  return values
}
