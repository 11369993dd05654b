import { clock as timeOfDay } from '#packages/contracts'
import { everyOf, type TriggerEvery } from '#packages/workflow'

const HOUR = 60
const DAY = 24 * HOUR
const UNITS = [
  [7 * DAY, 'week'],
  [DAY, 'day'],
  [HOUR, 'hour'],
] as const

/** "15m", "1d 08:00", "weekdays 08:00"; undefined for anything else. */
export function clockOf(every: string): TriggerEvery | undefined {
  const clock = everyOf(every.toLowerCase())
  return typeof clock === 'string' ? undefined : clock
}

/** "Every 2 hours"; a text that is no clock stays as it is. */
export function clockWords(every: string): string {
  const clock = clockOf(every)
  if (!clock) return every
  const { minutes, days, at } = clock
  if (at === null) return periodWords(minutes ?? (days ?? 1) * DAY)
  const time = timeOfDay(new Date(`2026-01-01T${at}`).getTime())
  if (days === null) return `Weekdays at ${time}`
  return days === 1 ? `Every day at ${time}` : `Every ${days} days at ${time}`
}

function periodWords(minutes: number): string {
  const [length, unit] = UNITS.find(([length]) => minutes % length === 0) ?? [1, 'minute']
  const times = minutes / length
  return times === 1 ? `Every ${unit}` : `Every ${times} ${unit}s`
}
