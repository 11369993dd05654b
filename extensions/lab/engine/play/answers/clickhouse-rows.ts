import { isRecord } from '#packages/contracts'
import type { AnswerCell, AnswerColumn } from '../../types/answers.ts'
import { clickhouseNum, column } from './columns.ts'
import { cellOfJson } from './json-arrays.ts'
import { jsonValue } from './json-read.ts'
import { roundMs } from './untimed.ts'

/** What ClickHouse printed: its JSON, the lines around it, and the time that it took. */
export function clickhouseParts(lines: string[]): {
  json: string | undefined
  rest: string[]
  ms: number | null
} {
  const times = lines.map((line) => ELAPSED.exec(line.trim())?.[1])
  const others = lines.filter((_, i) => times[i] === undefined)
  const seconds = times.filter((time) => time !== undefined)
  const ms = seconds.length
    ? roundMs(seconds.reduce((sum, time) => sum + Number(time) * 1000, 0))
    : null
  const first = others.findIndex((line) => line.trim() === '{')
  const last = others.findLastIndex((line) => line.trim() === '}')
  if (first < 0 || last < first) return { json: undefined, rest: others, ms }
  return {
    json: others.slice(first, last + 1).join('\n'),
    rest: [...others.slice(0, first), ...others.slice(last + 1)],
    ms,
  }
}

/** Undefined for JSON of another form. */
export function clickhouseRows(
  json: string,
): { cols: AnswerColumn[]; rows: AnswerCell[][]; elapsed: number | null } | undefined {
  const answer = jsonValue(json)
  if (!isRecord(answer) || !Array.isArray(answer.meta) || !Array.isArray(answer.data))
    return undefined
  const cols: AnswerColumn[] = []
  for (const entry of answer.meta) {
    if (!isRecord(entry) || typeof entry.name !== 'string') return undefined
    const type = typeof entry.type === 'string' ? entry.type : ''
    cols.push(column(entry.name, type, clickhouseNum(type)))
  }
  const rows: AnswerCell[][] = []
  for (const row of answer.data) {
    if (!Array.isArray(row)) return undefined
    rows.push(cols.map((_, i) => cellOfJson(row[i])))
  }
  const seconds = isRecord(answer.statistics) ? answer.statistics.elapsed : undefined
  return { cols, rows, elapsed: typeof seconds === 'number' ? roundMs(seconds * 1000) : null }
}

// "3 rows in set. Elapsed: 0.002 sec. Processed 3 rows, 12 B"
const ELAPSED = /^\d+ rows? in set\. Elapsed: (\d+(?:\.\d+)?) sec\./
