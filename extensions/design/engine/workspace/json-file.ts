import { isRecord, parseJson } from '#packages/contracts'
import { textIn } from '../folder/write-changed.ts'

/** A JSON file’s record; undefined when it is missing or holds something else. */
export function recordIn(file: string): Record<string, unknown> | undefined {
  const value = parseJson(textIn(file) ?? '')
  return isRecord(value) ? value : undefined
}

/** As npm writes it. */
export function jsonText(value: object): string {
  return `${JSON.stringify(value, null, 2)}\n`
}
