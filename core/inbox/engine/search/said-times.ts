import { type TimeReading, timeOf } from '#packages/contracts'

const DAY_MS = 24 * 60 * 60_000

/**
 * A time as people say it, and as answers show it; undefined when nothing was said. "7d" is seven
 * times 24 hours before now. Throws 400.
 */
export function timeAt(
  said: string | number | undefined,
  now: number,
  options?: TimeReading,
): number | undefined {
  const text = typeof said === 'string' ? said.trim() : said
  const [, days] = /^(\d{1,3})d$/.exec(String(text)) ?? []
  return days ? now - Number(days) * DAY_MS : timeOf(text, now, options)
}
