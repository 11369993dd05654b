import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { findEvents } from '../calendar/events.ts'
import { ACCOUNT } from '../client/account-words.ts'

const time = z.union([z.string(), z.number()]).optional()

export const fn = defineFunction({
  name: 'calendar.events',
  app: 'google',
  tier: 'read',
  says: withAccount(
    'The events on your Google Calendar between two times, as you say them (“today”, “tomorrow”, “monday”, “next week”, a date); from now for a week unless said',
    ACCOUNT,
  ),
  input: z.object({
    from: time,
    to: time,
    calendar: z.string().optional(),
    words: z.string().optional(),
  }),
  effect: ['reads'],
  needs: ['google'],
  story: {
    doing: () => 'Reading your calendar',
    done: (_, { summary }) => summary ?? 'Read your calendar',
  },
  run: (search, { now }) => findEvents(search, now()),
})
