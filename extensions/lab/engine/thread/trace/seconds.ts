/** Milliseconds as seconds, to a tenth. */
export function tenths(ms: number): number {
  return Math.max(0, Math.round(ms / 100) / 10)
}

export function wholeSeconds(ms: number): number {
  return Math.max(0, Math.round(ms / 1000))
}
