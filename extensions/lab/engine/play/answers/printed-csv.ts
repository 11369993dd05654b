import { notBuilt } from '../../not-built.ts'

/** The records that a program printed as CSV; undefined when a quote stays open. */
export function printedCsv(text: string): string[][] | undefined {
  return notBuilt('printed CSV', text)
}
