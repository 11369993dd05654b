import { notBuilt } from '../../not-built.ts'
import type { AnswerCell } from '../../types/answers.ts'

/** A row of an array: its fields in the order printed, one name twice included. */
export type JsonRow = [name: string, value: unknown][]

/** The arrays of rows that a program printed one after another; undefined for anything else. */
export function jsonArrays(text: string): JsonRow[][] | undefined {
  return notBuilt('printed JSON', text)
}

/** A value of theirs as a cell. */
export function cellOfJson(value: unknown): AnswerCell {
  return notBuilt('a cell of JSON', value)
}
