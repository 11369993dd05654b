import { clock as timeOfDay } from '#packages/contracts'
import type { ClockRule } from '../types.ts'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR
const WEEK = 7 * DAY

const UNITS: Record<string, number> = { m: MINUTE, min: MINUTE, h: HOUR, d: DAY, w: WEEK }
const NAMED = [
  [WEEK, 'week'],
  [DAY, 'day'],
  [HOUR, 'hour'],
] as const

/** "15m", "1d 08:00", "weekdays 08:00"; undefined for anything else. */
export function clockOf(every: string): ClockRule | undefined {
  const text = every.trim().toLowerCase()
  const weekdays = /^weekdays?\s+(\d{1,2}):(\d{2})$/.exec(text)
  if (weekdays) return at(weekdays[1], weekdays[2], (time) => ({ kind: 'weekdays', ...time }))
  const daily = /^(\d{1,9})\s*d\s+(\d{1,2}):(\d{2})$/.exec(text)
  if (daily) {
    const days = Number(daily[1])
    return days < 1
      ? undefined
      : at(daily[2], daily[3], (time) => ({ kind: 'days', days, ...time }))
  }
  const often = /^(\d{1,9})\s*(min|[mhdw])$/.exec(text)
  const ms = Number(often?.[1]) * (UNITS[often?.[2] ?? ''] ?? 0)
  return ms > 0 ? { kind: 'period', ms } : undefined
}

function at<Rule>(
  hour: string | undefined,
  minute: string | undefined,
  ruleAt: (time: { h: number; m: number }) => Rule,
): Rule | undefined {
  const time = { h: Number(hour), m: Number(minute) }
  return time.h <= 23 && time.m <= 59 ? ruleAt(time) : undefined
}

/** The first time after `after` at which it is due. */
export function nextAt(clock: ClockRule, after: number): number {
  if (clock.kind === 'period') return after + clock.ms
  const today = dayAt(after, 0, clock)
  if (clock.kind === 'days') return today > after ? today : dayAt(after, clock.days, clock)
  const weekday = [0, 1, 2, 3, 4, 5, 6, 7]
    .map((days) => dayAt(after, days, clock))
    .find((time) => time > after && ![0, 6].includes(new Date(time).getDay()))
  return weekday ?? after + DAY
}

/** That time of day some days later, also where a night in between has an hour more or less. */
function dayAt(time: number, days: number, { h, m }: { h: number; m: number }): number {
  const day = new Date(time)
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + days, h, m).getTime()
}

/** "Every 2 hours"; a text that is no clock stays as it is. */
export function clockWords(every: string): string {
  const clock = clockOf(every)
  if (!clock) return every
  if (clock.kind === 'period') return periodWords(clock.ms)
  const time = timeOfDay(dayAt(0, 1, clock))
  if (clock.kind === 'weekdays') return `Weekdays at ${time}`
  return clock.days === 1 ? `Every day at ${time}` : `Every ${clock.days} days at ${time}`
}

function periodWords(ms: number): string {
  const [length, unit] = NAMED.find(([length]) => ms % length === 0) ?? [MINUTE, 'minute']
  const times = ms / length
  return times === 1 ? `Every ${unit}` : `Every ${times} ${unit}s`
}
