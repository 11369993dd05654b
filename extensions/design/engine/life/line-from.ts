/** One line of what a drawer said, for a version; `fallback` when its words make none. */
export function lineFrom(_said: string, _fallback: string): string {
  throw new Error('not here yet')
}
