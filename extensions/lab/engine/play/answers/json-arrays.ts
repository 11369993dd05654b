import type { AnswerCell } from '../../types/answers.ts'
import { JsonRead } from './json-read.ts'

/** A row of an array: its fields in the order printed, one name twice included. */
export type JsonRow = [name: string, value: unknown][]

/** The arrays of rows that a program printed one after another; undefined for anything else. */
export function jsonArrays(text: string): JsonRow[][] | undefined {
  try {
    const json = new JsonRead(text)
    const arrays: JsonRow[][] = []
    while (!json.done) arrays.push(json.list(() => json.object()))
    return arrays
  } catch {
    return undefined
  }
}

/** A value of theirs as a cell. */
export function cellOfJson(value: unknown): AnswerCell {
  if (value === null || value === undefined) return null
  if (typeof value === 'number' || typeof value === 'string') return value
  return JSON.stringify(value)
}
