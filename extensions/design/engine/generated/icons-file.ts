/**
 * Writes `src/icons.tsx` with the icons in use, and `.design/icons.txt` with all that may be used.
 * Answers the used ones that weren’t found.
 */
export function writeIcons(_dir: string, _sets?: string[]): string[] {
  throw new Error('not here yet')
}
