import { createHash } from 'node:crypto'
import { isRecord } from '#packages/contracts'
import type { SourceItem } from '../../types.ts'

/** The fields that hold the list of an answer. */
const LISTS = ['items', 'messages', 'mails', 'issues', 'rows', 'entries', 'results']
const TIMES = ['at', 'ts', 'date', 'published', 'updated', 'created', 'time']

const LONGEST_KEY = 64

/** Below it a number counts seconds. */
const LEAST_MS = 100_000_000_000

/** The items of a read function’s answer: those of its list, else the lines of its text. */
export function itemsOf(data: unknown): SourceItem[] {
  const list = listIn(data)
  if (list) return list.map((item) => ({ key: itemKey(item), item }))
  const text = isRecord(data) ? data.text : data
  return (typeof text === 'string' ? text.split('\n') : [])
    .map((line) => line.trim())
    .filter((line) => line !== '')
    .map((line) => ({ key: line, item: { text: line } }))
}

function listIn(data: unknown): unknown[] | undefined {
  if (Array.isArray(data)) return data
  if (!isRecord(data)) return undefined
  const usualLists = LISTS.map((name) => (Object.hasOwn(data, name) ? data[name] : undefined))
  return [...usualLists, ...Object.values(data)].find((value) => Array.isArray(value))
}

/**
 * Names an item by what stays the same: a chat message gets replies, a mail thread gets mails (and
 * is new with each), an issue gets another title.
 */
export function itemKey(item: unknown): string {
  if (typeof item === 'string') return item
  if (!isRecord(item)) return JSON.stringify(item) ?? ''
  const { id, guid, thread, at, by, number, tag, link } = item
  if (thread && at !== undefined) return JSON.stringify([thread, at])
  const ownId = [id, guid, number, tag].find((name) => ['string', 'number'].includes(typeof name))
  if (ownId !== undefined && ownId !== '') return String(ownId)
  // Not by whom: people get other names, and a service may tell them only at a later read.
  if (at && by) return JSON.stringify(at)
  return typeof link === 'string' && link ? link : JSON.stringify(item)
}

/** The key as it is remembered: a line of a page or a row of a sheet may be as long as it likes. */
export function shortKey(key: string): string {
  return key.length <= LONGEST_KEY ? key : createHash('sha256').update(key).digest('base64url')
}

/** When an item came, as far as it says. */
export function itemTime(item: unknown): number | undefined {
  if (!isRecord(item)) return undefined
  return TIMES.map((name) => timeIn(item[name])).find((time) => time !== undefined)
}

export function timeIn(value: unknown): number | undefined {
  const isDigits = typeof value === 'string' && /^\d+(\.\d+)?$/.test(value)
  const time = isDigits || typeof value === 'number' ? Number(value) : Date.parse(String(value))
  if (!(Number.isFinite(time) && time > 0)) return undefined
  return time < LEAST_MS && (isDigits || typeof value === 'number') ? time * 1000 : time
}
