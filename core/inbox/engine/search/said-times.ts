import { badInput, timeOf } from '#packages/contracts'

const DAY_MS = 24 * 60 * 60_000

/** "7d" is seven times 24 hours before now, "2026-10-01" that day’s midnight; 0 for nothing said. */
export function sinceAt(said: string | undefined, now: number): number {
  const text = said?.trim() ?? ''
  if (!text) return 0
  const [, days] = /^(\d{1,3})d$/.exec(text) ?? []
  if (days) return now - Number(days) * DAY_MS
  if (/^\d{4}-\d\d-\d\d$/.test(text)) return timeOf(text, now) ?? 0
  throw badInput(`since is '1d', '7d' or a day like '2026-10-01', not '${said}'.`)
}

/** The same, and whatever else people say of a time. */
export function timeAt(said: string | number | undefined, now: number): number | undefined {
  const days = typeof said === 'string' && /^\s*\d{1,3}d\s*$/.test(said)
  return days ? sinceAt(said, now) : timeOf(said, now)
}
