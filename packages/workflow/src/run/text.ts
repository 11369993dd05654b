import { isRecord } from '#packages/contracts'
import type { CallOutcome } from './types.ts'

/*
 * How a value reads as text: in prompts made of values, as a step’s output and on screens. A list
 * of records is a table, since a model reads its columns once instead of every key again.
 */

/** Any value as prompts, outputs and screens read it. */
export function textOf(value: unknown): string {
  if (value === undefined || value === null) return ''
  if (Array.isArray(value)) return listText(value)
  return isRecord(value) ? recordText(value) : String(value)
}

export function listText(list: readonly unknown[]): string {
  if (list.length === 0) return 'items: none'
  if (!list.every(isRecord)) return `items: ${jsonOf(list)}`
  return [`items (${list.length}, as csv):`, ...tableLines(list)].join('\n')
}

export function recordText(record: Record<string, unknown>): string {
  return recordLines(record).join('\n')
}

export function outcomeText(outcome: CallOutcome): string {
  if (!outcome.ok) return `error: ${outcome.error}`
  const lines = recordLines(outcome.data)
  return (outcome.said ? [outcome.said, ...lines] : lines).join('\n')
}

/** A list called `items` is what the record is about, so it comes last and as a table. */
function recordLines(record: Record<string, unknown>): string[] {
  const { items } = record
  const lines = Object.entries(record)
    .filter(([key]) => key !== 'items' || !Array.isArray(items))
    .map(([key, value]) => `${key}: ${isEmpty(value) ? 'none' : onOneLine(value)}`)
  return Array.isArray(items) ? [...lines, listText(items)] : lines
}

function tableLines(rows: readonly Record<string, unknown>[]): string[] {
  const { columns, empty } = columnsOf(rows)
  return [
    columns.map(quoted).join(','),
    ...rows.map((row) => columns.map((name) => quoted(onOneLine(cellOf(row, name)))).join(',')),
    ...(empty.length > 0 ? [`(columns empty on every item, left out: ${empty.join(', ')})`] : []),
  ]
}

/** The columns of a table, in the order first seen; those that no row fills come apart. */
export function columnsOf(rows: readonly Record<string, unknown>[]) {
  const names = [...new Set(rows.flatMap((row) => Object.keys(row)))]
  const filled = new Set(names.filter((name) => rows.some((row) => !isEmpty(cellOf(row, name)))))
  return {
    columns: names.filter((name) => filled.has(name)),
    empty: names.filter((name) => !filled.has(name)),
  }
}

/** A row without a column called "constructor" has none there. */
export function cellOf(row: Record<string, unknown>, name: string): unknown {
  return Object.hasOwn(row, name) ? row[name] : undefined
}

export function isEmpty(value: unknown): boolean {
  if (Array.isArray(value)) return value.length === 0
  return value === undefined || value === null || value === ''
}

function onOneLine(value: unknown): string {
  if (isEmpty(value)) return ''
  if (typeof value === 'string') return value.replace(/\r?\n/g, '\\n')
  return typeof value === 'object' ? jsonOf(value) : String(value)
}

/** A function may give what JSON can’t hold. Its call was made all the same, and has a text. */
function jsonOf(value: unknown): string {
  try {
    return JSON.stringify(value)
  } catch {
    return String(value)
  }
}

function quoted(cell: string): string {
  return /[",]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell
}
