import type { BadLine } from '../../types/files.ts'
import { COMPILERS } from './errors/compilers.ts'
import { DRAWINGS } from './errors/drawings.ts'
import { fileLine } from './errors/file-line.ts'
import { type ErrorForm, printedLines } from './errors/printed.ts'
import { SCRIPTS } from './errors/scripts.ts'

const FORMS: Partial<Record<string, ErrorForm>> = { ...COMPILERS, ...SCRIPTS, ...DRAWINGS }

/** As a shell has it: "a.sh: line 3: no: command not found", "a.sh: 3: no: not found". */
const SHELL = fileLine(({ path }) => `^${path}: (?:line )?(?<line>\\d+): (?<words>.*)$`)

/** The line of the file `name` that a run failed on, read from what it printed. */
export function badLine(how: string | undefined, name: string, text: string): BadLine | undefined {
  const read = (how !== undefined && FORMS[how]) || SHELL
  return read(printedLines(name, text))
}
