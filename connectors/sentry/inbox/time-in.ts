/** From here on a number counts milliseconds, below it seconds. */
const MILLISECONDS = 1e12

/** A time in milliseconds, however Sentry wrote it; undefined for what is none. */
export function timeIn(value: unknown): number | undefined {
  if (typeof value === 'number') {
    return value < MILLISECONDS ? Math.round(value * 1000) : value
  }
  return typeof value === 'string' ? Date.parse(value) || undefined : undefined
}
