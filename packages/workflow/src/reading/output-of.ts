import { basename } from 'node:path'
import { isRecord, present, type ThingRef } from '#packages/contracts'
import { isEmpty } from '../run/text.ts'
import type { RunOutput } from '../types.ts'
import { csvTable } from './csv-table.ts'
import { cell, tableOf } from './table-of.ts'

/** What an output is made of, as far as it is read. */
type Found = Required<Pick<RunOutput, 'fields' | 'files'>> & {
  said: string[]
  table?: RunOutput['table']
}

/** Things that are shown themselves, not as files. */
const PICTURES = ['image', 'video', 'sound']
/** A value longer than this reads better as text than in a field. */
const FIELD_CHARS = 160

/**
 * A step’s or a run’s value as screens show it. `text` stands in for data that wasn’t kept, and
 * `more` is how many items the run already left out of a long list.
 */
export function outputOf(
  data: unknown,
  text?: string | null,
  made: readonly ThingRef[] = [],
  more = 0,
): RunOutput {
  const pictures = made.filter(({ kind }) => PICTURES.includes(kind))
  const files = made
    .filter(({ kind }) => !PICTURES.includes(kind))
    .map(({ title, open }) => ({ title, open }))
  const found: Found = { said: [], fields: [], files }
  if (data === undefined) readText(text ?? '', found)
  else readValue(data, more, found)

  const [field, ...others] = found.fields
  const isLong =
    field !== undefined && others.length === 0 && !found.table && field.value.length > FIELD_CHARS
  if (isLong && saidOf(found) === '') {
    found.said.push(field.value)
    found.fields = []
  }

  const parts = {
    table: found.table,
    pictures: filled(pictures),
    text: saidOf(found) || undefined,
    fields: filled(found.fields),
    files: filled(found.files),
  }
  const shapes = Object.keys(parts) as (keyof typeof parts)[]
  return present({ shape: shapes.find((part) => parts[part] !== undefined) ?? 'empty', ...parts })
}

function readText(text: string, found: Found): void {
  const read = csvTable(text)
  found.said.push(read ? read.said : text)
  found.table = read?.table
}

function readValue(value: unknown, more: number, found: Found): void {
  if (Array.isArray(value)) readList(value, more, found)
  else if (isRecord(value)) readRecord(value, more, found)
  else if (isPath(value)) found.files.push(fileOf(value))
  else if (value !== null) found.said.push(String(value))
}

function readList(list: readonly unknown[], more: number, found: Found): void {
  if (list.length === 0) return
  if (list.every(isRecord)) found.table = tableOf(list, more)
  else if (list.every(isPath)) found.files.push(...list.map(fileOf))
  else found.said.push(list.map((item) => `- ${cell(item).replace(/\r?\n/g, ' ')}`).join('\n'))
}

function readRecord(record: Record<string, unknown>, more: number, found: Found): void {
  const { items, ...others } = record
  const fields = Array.isArray(items) ? others : record
  const names = Object.keys(fields)
  const { summary, text } = fields
  // What a call gives that has no data of its own.
  if (typeof summary === 'string' && names.every((name) => SUMMARY_FIELDS.includes(name))) {
    found.said.push(summary)
    return
  }
  if (typeof text === 'string' && names.length === 1 && !Array.isArray(items)) {
    found.said.push(text)
    return
  }

  if (Array.isArray(items)) readList(items, more, found)
  for (const [name, value] of Object.entries(fields)) readField(name, value, found)
}

const SUMMARY_FIELDS = ['summary', 'made', 'open']

function readField(name: string, value: unknown, found: Found): void {
  if (isEmpty(value)) return
  if (isPath(value)) found.files.push(fileOf(value))
  else if (Array.isArray(value) && value.every(isRecord) && !found.table) {
    found.table = tableOf(value, 0)
  } else if (Array.isArray(value) && value.every(isPath)) found.files.push(...value.map(fileOf))
  else found.fields.push({ name, value: cell(value) })
}

function isPath(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.length < 1024 &&
    /^~?\/\S/.test(value) &&
    /[^/]\.\w+$/.test(value) &&
    !/[\r\n]/.test(value)
  )
}

function fileOf(path: string): NonNullable<RunOutput['files']>[number] {
  const isPicture = /\.(png|jpe?g|gif|webp|heic|avif|svg)$/i.test(path)
  return present({ title: basename(path), path, picture: isPicture || undefined })
}

function saidOf({ said }: Found): string {
  return said.filter((words) => words.trim() !== '').join('\n\n')
}

function filled<Item>(list: Item[]): Item[] | undefined {
  return list.length > 0 ? list : undefined
}
