import { type ErrorForm, firstMatch, headed, type Printed } from './printed.ts'

/** The first line that names a line of the file and says why; earlier patterns come first. */
export function fileLine(...patterns: ((file: Printed) => string)[]): ErrorForm {
  return (printed) => {
    for (const pattern of patterns) {
      const match = firstMatch(printed.lines, pattern(printed))
      if (match) return headed(match.groups.line, (match.groups.words ?? '').trim(), '')
    }
    return undefined
  }
}
