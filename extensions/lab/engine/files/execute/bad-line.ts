import { notBuilt } from '../../not-built.ts'
import type { BadLine } from '../../types/files.ts'

/** The line of the file `name` that a run failed on, read from what it printed. */
export function badLine(how: string | undefined, name: string, text: string): BadLine | undefined {
  return notBuilt('the line that failed', how, name, text)
}
