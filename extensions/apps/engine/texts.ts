/*
 * Lines that one room writes and another reads back, so their forms stand here alone.
 */

/** The folder of a made extension in which only the engine writes. */
export const MAKING = '.making'

/** The engine’s line for a folder without an `extension.ts`: nothing is made yet, so nothing broke. */
export const NOT_BEGUN = 'it has no extension.ts yet'

/** How many errors of a check are told; the others are counted. */
export const SHOWN = 10

/** The heads under which errors are told to whoever makes an extension. */
export type Checked = 'Types' | 'Screen' | 'Console' | 'Look'

const ERRORS = /^(?:Types|Screen|Console|Look): \d+ errors? to mend\.$/m

/** The agent’s own words, with a straight apostrophe. */
const NOT_READ = "error: it doesn't read: "

export const LOGO_FINE = 'Logo: fine.'

/** What a read says first when the extension doesn’t declare. */
export function notReadLine(why: string): string {
  return `${NOT_READ}${why}`
}

/** A check’s errors: their count, those that are shown, how many more there are. */
export function errorLines(what: Checked, { lines, more }: { lines: string[]; more: number }) {
  const count = lines.length + more
  return [
    `${what}: ${count} ${count === 1 ? 'error' : 'errors'} to mend.`,
    ...lines,
    ...(more > 0 ? [`And ${more} more.`] : []),
  ]
}

/** Whether a read told of something to mend. */
export function toMend(text: string): boolean {
  if (text.startsWith('error:') || ERRORS.test(text)) return true
  return text.split('\n').some((line) => line.startsWith('Logo: ') && line !== LOGO_FINE)
}
