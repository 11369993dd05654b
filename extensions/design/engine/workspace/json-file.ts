import { isRecord } from '#packages/contracts'
import { textIn } from '../folder/write-changed.ts'

/** A JSON file’s record; undefined when it is missing or holds something else. */
export function recordIn(file: string): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(textIn(file) ?? '')
    return isRecord(value) ? value : undefined
  } catch (error) {
    if (error instanceof SyntaxError) return undefined
    throw error
  }
}

/** As npm writes it. */
export function jsonText(value: object): string {
  return `${JSON.stringify(value, null, 2)}\n`
}
