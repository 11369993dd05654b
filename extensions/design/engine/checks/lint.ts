/** What is wrong with these files of a design, one line a problem. Files that aren’t there are fine. */
export function lint(_dir: string, _files: readonly string[]): string[] {
  throw new Error('not here yet')
}
