import { isRecord } from '#packages/contracts'
import type { Mask } from '../../types/index.ts'

/** Those of the fields that are texts on the mask’s table; all others may name somebody. */
export function onTable(
  value: Record<string, unknown>,
  fields: string[],
  mask: Mask,
): Record<string, unknown> {
  return fieldsOf(value, fields, (field) => typeof field === 'string' && mask.has(field))
}

/** Those of the fields that are there and hold a plain value. */
export function plainFields(
  value: Record<string, unknown>,
  fields: string[],
): Record<string, unknown> {
  return fieldsOf(value, fields, (field) => field !== null && typeof field !== 'object')
}

function fieldsOf(
  value: Record<string, unknown>,
  fields: string[],
  passes: (field: unknown) => boolean,
): Record<string, unknown> {
  const passing = fields.filter((name) => value[name] !== undefined && passes(value[name]))
  return Object.fromEntries(passing.map((name) => [name, value[name]]))
}

/** What a chat’s row makes of the words of its messages. */
export function chatWords(row: { words?: string }, text: string): string {
  return row.words === 'keep' ? text : (row.words ?? '')
}

export function recordsIn(value: unknown): Record<string, unknown>[] {
  return Array.isArray(value) ? value.filter(isRecord) : []
}
