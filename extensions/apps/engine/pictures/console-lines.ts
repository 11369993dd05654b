import { errorLines, SHOWN } from '../texts.ts'

/** What a screen’s console said, as whoever makes the extension reads it. */
export function consoleLines(errors: string[]): string[] {
  if (errors.length === 0) return ['Console: no errors.']
  const lines = errors.slice(0, SHOWN).map((error) => error.replace(/\s+/g, ' '))
  return errorLines('Console', { lines, more: errors.length - lines.length })
}
