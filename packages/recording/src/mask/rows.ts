import { notBuilt } from '../not-built.ts'

/** A value, and what it becomes. */
export type Pair = [from: string, to: string]

/** The first thing that is wrong with a row of the table, in words; undefined when it can be used. */
export function rowProblem(row: unknown): string | undefined {
  return notBuilt('rowProblem', row)
}

/** The pair in every way in which it is written: a phone number also as bare digits. */
export function formsOf(real: string, demo: string): Pair[] {
  return notBuilt('formsOf', real, demo)
}

/** The pair as links and forms encode it. */
export function encodedOf(real: string, demo: string): Pair[] {
  return notBuilt('encodedOf', real, demo)
}
