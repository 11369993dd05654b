import { type Card, isRecord, usd, whenOf } from '#packages/contracts'
import type { LookedPassage } from './types.ts'

/** Characters after which a tool’s text is cut. */
const LIMIT = 6000
const CELL = 400
/** The keys whose numbers are times in milliseconds. */
const TIME_KEYS = /^(at|when|start|end|since|until|updated|created|due|last|time)$/i

/** A call’s card in lines of a key, a colon and a value, as the model that made the call reads it. */
export function renderCard(card: Card): string {
  const lines = [`state: ${card.state}`]
  if (card.summary) lines.push(`summary: ${card.summary}`)
  for (const { kind, title, id, app } of card.made) {
    lines.push(`made: ${kind} ${JSON.stringify(title)} (id ${id}, in ${app})`)
  }
  if (card.open) lines.push(`open: ${card.open}`)
  if (card.cost !== undefined) lines.push(`cost: ${usd(card.cost)}`)
  if (card.task) lines.push(`task: ${card.task}  // the work goes on; you are told when it ends`)
  if (card.job) {
    lines.push(`job: ${card.job}  // the work goes on; you are told in this chat when it ends`)
  }
  for (const { text } of card.questions ?? []) lines.push(`question: ${text}`)
  if (card.error) {
    const { line, fix } = card.error
    lines.push(`error: ${line}${fix ? ` ${fix}` : ''}`)
  }
  if (card.data !== undefined) lines.push('data:', renderData(card.data))
  return clip(lines.join('\n'))
}

/** A list of records as CSV with at most `rows` of them, anything else but a text as JSON. */
export function renderData(data: unknown, rows = 50): string {
  if (typeof data === 'string') return data
  if (Array.isArray(data) && data.length > 0 && data.every(isRecord)) return csvOf(data, rows)
  return JSON.stringify(readable(data), null, 1)
}

/** The passages that a look into a space found. */
export function renderLooked(passages: readonly LookedPassage[]): string {
  return passages
    .map(({ line, ref, excerpt }) => `${line}${ref ? ` (${ref})` : ''}\n${excerpt}`)
    .join('\n\n')
}

/** Cut at `limit` characters, with a last line that counts what is missing. */
export function clip(text: string, limit = LIMIT): string {
  return text.length > limit ? `${text.slice(0, limit)}\n${cutMark(text.length - limit)}` : text
}

/** The local date and time, such as "2025-03-07 09:05". */
export function timeText(ms: number): string {
  return whenOf(ms)
}

function csvOf(records: readonly Record<string, unknown>[], most: number) {
  const columns = [...new Set(records.flatMap(Object.keys))]
  const lines = records.slice(0, most).map((record) =>
    columns
      // A column may be named like something that every object inherits.
      .map((key) => cellOf(Object.hasOwn(record, key) ? readable(record[key], key) : undefined))
      .join(','),
  )
  const more = records.length - lines.length
  return [columns.join(','), ...lines, ...(more > 0 ? [`… ${more} more`] : [])].join('\n')
}

function cellOf(value: unknown) {
  if (value === undefined || value === null) return ''
  const whole = typeof value === 'object' ? JSON.stringify(value) : String(value)
  const text =
    whole.length > CELL ? `${whole.slice(0, CELL)}${cutMark(whole.length - CELL)}` : whole
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

/** The value with its times as dates; `key` is the one that it stands under. */
function readable(value: unknown, key = ''): unknown {
  if (typeof value === 'number') {
    return value > 1e12 && value < 1e13 && TIME_KEYS.test(key) ? timeText(value) : value
  }
  if (Array.isArray(value)) return value.map((one) => readable(one, key))
  if (!isRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([name, one]) => [name, readable(one, name)]))
}

function cutMark(characters: number) {
  return `… [cut: ${characters} characters more]`
}
