import { everyOf, type TriggerEvery } from '#packages/workflow'

const HOUR = 60

/** Undefined for a text that is no clock. */
export function clockOf(every: string): TriggerEvery | undefined {
  const clock = everyOf(every)
  return typeof clock === 'string' ? undefined : clock
}

/** "Each day at 09:00"; a text that is no clock stays as it is. */
export function clockWords(every: string): string {
  const clock = clockOf(every)
  if (!clock) return every
  const { minutes, days, at } = clock
  if (minutes !== null) {
    return minutes % HOUR === 0 ? period(minutes / HOUR, 'hour') : period(minutes, 'minute')
  }
  if (days === null) return `Weekdays at ${at}`
  const often = days === 1 ? 'Each day' : `Every ${days} days`
  return at === null ? often : `${often} at ${at}`
}

function period(times: number, unit: string): string {
  return times === 1 ? `Every ${unit}` : `Every ${times} ${unit}s`
}
