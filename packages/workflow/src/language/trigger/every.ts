import type { TriggerEvery } from '../../graph.ts'

const MINUTES: Record<string, number> = { m: 1, min: 1, h: 60 }
const DAYS_OF_WEEK = 7

/** How often, as "15m", "1w", "1d 08:00" or "weekdays 08:00" say it; else the problem in words. */
export function everyOf(written: string): TriggerEvery | string {
  const text = written.trim().replace(/\s+/g, ' ')
  const none = { text, minutes: null, days: null, weekdays: false, at: null }

  const often = /^(\d{1,9}) ?(m|min|h)$/.exec(text)
  if (often) {
    const minutes = Number(often[1]) * (MINUTES[often[2] ?? ''] ?? 1)
    return minutes < 1
      ? "A run starts at most once a minute: write '1m' or more"
      : { ...none, minutes }
  }
  const daily = /^(\d{1,9}) ?(?:(w)|d(?: (\d{1,2}:\d{2}))?)$/.exec(text)
  if (daily) {
    const days = Number(daily[1]) * (daily[2] ? DAYS_OF_WEEK : 1)
    if (days < 1) return "every so many days starts at 1: write '1d 08:00'"
    if (daily[3] === undefined) return { ...none, days }
    const at = clock(daily[3])
    return at === undefined ? noTime(daily[3], '1d 08:00') : { ...none, days, at }
  }
  if (text === 'weekdays') return "weekdays needs a time of day: write 'weekdays 08:00'"
  const time = /^weekdays? (\d{1,2}:\d{2})$/.exec(text)?.[1]
  if (time !== undefined) {
    const at = clock(time)
    return at === undefined ? noTime(time, 'weekdays 08:00') : { ...none, weekdays: true, at }
  }
  return `every is written '15m', '1h', '1d 08:00' or 'weekdays 08:00': write one of those in place of '${text}'`
}

/** "08:05" for "8:05"; undefined when it is no time of day. */
function clock(time: string): string | undefined {
  const [hours, minutes] = time.split(':').map(Number)
  return Number(hours) <= 23 && Number(minutes) <= 59 ? time.padStart(5, '0') : undefined
}

function noTime(time: string, example: string): string {
  return `${time} is not a time of day: write one from 00:00 to 23:59, as in '${example}'`
}
