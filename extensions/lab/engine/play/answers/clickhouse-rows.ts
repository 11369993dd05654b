import { notBuilt } from '../../not-built.ts'
import type { AnswerCell, AnswerColumn } from '../../types/answers.ts'

/** What ClickHouse printed: its JSON, the lines around it, and the time that it took. */
export function clickhouseParts(lines: string[]): {
  json: string | undefined
  rest: string[]
  ms: number | null
} {
  return notBuilt('the parts of ClickHouse’s answer', lines)
}

/** Undefined for JSON of another form. */
export function clickhouseRows(
  json: string,
): { cols: AnswerColumn[]; rows: AnswerCell[][]; elapsed: number | null } | undefined {
  return notBuilt('ClickHouse’s rows', json)
}
