import { badInput, clock, dateWords, dayOf } from '#packages/contracts'
import type { SnoozeChoice } from '../types.ts'

const HOUR_MS = 3_600_000

/** No date lies further ahead. */
const MOST_TIME = 8.64e15

/** Hours of the local day. */
const MORNING = 8
const EVENING = 18

const CHOICES = {
  'later-today': 'Later today',
  tomorrow: 'Tomorrow',
  'next-week': 'Next week',
}

/** `when` is a time, "later-today", "tomorrow", "next-week" or a day ("2026-10-01"). Throws 400. */
export function snoozeUntil(when: number | string, now: number): number {
  if (typeof when === 'number') {
    // Nanoseconds, say: the message would stay away for ever.
    if (when > MOST_TIME) throw badInput('That isn’t a day.', 'Pick a day.')
    if (when > now) return when
    throw badInput('That time has passed.', 'Pick a later one.')
  }
  if (when === 'later-today') return laterToday(now)
  if (when === 'tomorrow') return hourOf(now, MORNING, 1)
  if (when === 'next-week') return hourOf(now, MORNING, (8 - new Date(now).getDay()) % 7 || 7)

  const morning = new Date(/^\d{4}-\d\d-\d\d$/.test(when) ? `${when}T0${MORNING}:00` : Number.NaN)
  // 30 February is read as 2 March.
  if (morning.getDate() !== Number(when.slice(8))) {
    throw badInput('That isn’t a day.', 'Pick a day.')
  }
  if (morning.getTime() > now) return morning.getTime()
  throw badInput('That day has passed.', 'Pick a later one.')
}

/** This evening, or in three hours when that is near. */
function laterToday(now: number) {
  if (new Date(now).getHours() < EVENING - 3) return hourOf(now, EVENING)
  return Math.ceil((now + 3 * HOUR_MS) / HOUR_MS) * HOUR_MS
}

/** That hour of the local day some days from now, also where a clock change lies between. */
function hourOf(now: number, hour: number, days = 0) {
  const date = new Date(now)
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days, hour).getTime()
}

/** "18:00", "tomorrow at 08:00", "Monday at 08:00", "Oct 20 at 08:00". */
export function untilWords(time: number, now: number): string {
  const midnight = (day: number) => dayOf(day, now).start
  const days = Math.round((midnight(time) - midnight(now)) / (24 * HOUR_MS))
  if (days <= 0) return clock(time)
  if (days === 1) return `tomorrow at ${clock(time)}`
  const day = dateWords(time, days < 7 ? { weekday: 'long' } : { day: 'numeric', month: 'short' })
  return `${day} at ${clock(time)}`
}

export function snoozeChoices(now: number): SnoozeChoice[] {
  return Object.entries(CHOICES).map(([id, label]) => ({ id, label, at: snoozeUntil(id, now) }))
}
