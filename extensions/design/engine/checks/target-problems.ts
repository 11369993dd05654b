/** What the files’ targets rule out, at most eight lines: "<file>:<line>: <problem>". */
export function targetProblems(_dir: string, _files: readonly string[]): string[] {
  throw new Error('not here yet')
}
