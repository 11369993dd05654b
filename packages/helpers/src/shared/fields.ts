import { isRecord, parseJson } from '#packages/contracts'

/* What a helper’s program says is read field by field: one that is missing or odd counts as absent. */

export type Fields = Record<string, unknown>

export function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined
}

export function numberOf(value: unknown): number | undefined {
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined
}

export function fieldsOf(value: unknown): Fields {
  return isRecord(value) ? value : {}
}

export function recordsIn(value: unknown): Fields[] {
  return Array.isArray(value) ? value.filter(isRecord) : []
}

/** Undefined when the text isn’t the JSON of a record. */
export function recordOf(json: string): Fields | undefined {
  const value = parseJson(json)
  return isRecord(value) ? value : undefined
}
