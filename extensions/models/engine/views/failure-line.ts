import { line, messageOf } from '#packages/contracts'

const MOST = 300

/** What a provider said, as one line. */
export function failureLine(error: unknown): string {
  return line(messageOf(error), MOST)
}
