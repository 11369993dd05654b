import { badInput, clock, dateWords, dayOf, timeOf } from '#packages/contracts'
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

const WEEKDAY = /^(?:on )?(?:sun|mon|tue|wed|thu|fri|sat)[a-z]*$/i

/**
 * `when` is one of the choices, or a day or time as people say it and as answers show it: “monday”,
 * “2026-10-01”, “2026-10-01 14:07”. A day begins in the morning. Throws 400.
 */
export function snoozeUntil(when: number | string, now: number): number {
  if (typeof when === 'number') {
    // Nanoseconds, say: the message would stay away for ever.
    if (when > MOST_TIME) throw notADay()
    if (when > now) return when
    throw badInput('That time has passed.', { fix: 'Pick a later one.' })
  }
  const words = when.trim().replace(/\s+/g, ' ')
  const choice = words.toLowerCase().replaceAll(' ', '-')
  if (choice === 'later-today') return laterToday(now)
  if (choice === 'tomorrow') return hourOf(now, MORNING, 1)
  if (choice === 'next-week') return hourOf(now, MORNING, (8 - new Date(now).getDay()) % 7 || 7)

  const time = morningOf(words, now)
  if (time > now) return time
  // On a Monday, “monday” is the next one.
  if (WEEKDAY.test(words)) return hourOf(time, MORNING, 7)
  throw badInput('That day has passed.', { fix: 'Pick a later one.' })
}

function morningOf(words: string, now: number) {
  let time: number | undefined
  try {
    time = timeOf(words, now, { ahead: true })
  } catch {
    throw notADay()
  }
  if (time === undefined) throw notADay()
  const isDay = time === dayOf(time, now).start && !/\d:\d\d/.test(words)
  return isDay ? hourOf(time, MORNING) : time
}

function notADay() {
  return badInput('That isn’t a day.', { fix: 'Pick a day.' })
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
