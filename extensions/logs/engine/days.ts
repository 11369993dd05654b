import type { LogsList } from './types.ts'

/** How far back words and failed calls are looked for, today included. Nothing is deleted then. */
const KEEP_DAYS = 90

/** The local midnight that a time’s day began with, or that of the day so many days before it. */
export function dayStart(time: number, back = 0): number {
  const day = new Date(time)
  // Counted on the calendar: the day of a clock change has 23 or 25 hours.
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() - back).getTime()
}

/** Weeks begin on Monday. */
function weekStart(time: number): number {
  return dayStart(time, (new Date(time).getDay() + 6) % 7)
}

export function keptSince(now: number): number {
  return dayStart(now, KEEP_DAYS - 1)
}

/** From `from`, and up to `to` where it has an end. */
export interface Span {
  from: number
  to?: number
}

export type DayScope = Exclude<LogsList['scope'], 'search'>

export const SCOPES: Record<DayScope, (now: number) => Span> = {
  today: (now) => ({ from: dayStart(now) }),
  yesterday: (now) => ({ from: dayStart(now, 1), to: dayStart(now) }),
  week: (now) => ({ from: weekStart(now) }),
}

/** A day written as "2026-03-02"; one that its month doesn’t have carries over into the next. */
export function dateSpan(date: string): Span {
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number)
  const from = new Date(year, month - 1, day).getTime()
  return { from, to: dayStart(from, -1) }
}
