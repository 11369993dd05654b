import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { findFreeTime } from '../calendar/free-time.ts'
import { ACCOUNT } from '../client/account-words.ts'

export const fn = defineFunction({
  name: 'calendar.free',
  app: 'google',
  tier: 'read',
  says: withAccount(
    'When you are free on a day (“today”, “thursday”, a date), between working hours (9 to 18 unless said), from your Google Calendar',
    ACCOUNT,
  ),
  input: z.object({
    day: z.union([z.string(), z.number()]).default('today'),
    from_hour: z.int().min(0).max(23).default(9),
    to_hour: z.int().min(1).max(24).default(18),
    calendar: z.string().optional(),
  }),
  effect: ['reads'],
  needs: ['google'],
  story: {
    doing: ({ day }) => `Looking for free time ${typeof day === 'string' ? day : 'that day'}`,
    done: (_, { summary }) => summary ?? 'Looked',
  },
  run: (search, { now }) => findFreeTime(search, now()),
})
