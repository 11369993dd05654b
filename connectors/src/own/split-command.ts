import { notHereYet } from '../not-here-yet.ts'

/** The words of a command line. Quotes hold words together; there are no escapes. */
export function splitCommand(_line: string): string[] {
  return notHereYet('splitCommand')
}
