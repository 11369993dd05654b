import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { eventsToday } from '../calendar/events.ts'
import { ACCOUNT } from '../client/account-words.ts'

export const fn = defineFunction({
  name: 'calendar.today',
  app: 'google',
  tier: 'read',
  says: withAccount('What is on your Google Calendar today', ACCOUNT),
  input: z.object({ calendar: z.string().optional() }),
  effect: ['reads'],
  needs: ['google'],
  story: {
    doing: () => 'Reading today on your calendar',
    done: (_, { summary }) => summary ?? 'Read today',
  },
  run: ({ calendar }, { now }) => eventsToday(calendar, now()),
})
