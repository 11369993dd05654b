import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { listCalendars } from '../calendar/calendars.ts'
import { ACCOUNT } from '../client/account-words.ts'

export const fn = defineFunction({
  name: 'calendar.calendars',
  app: 'google',
  tier: 'read',
  says: withAccount('Your Google calendars: yours and the ones shared with you', ACCOUNT),
  input: z.object({}),
  effect: ['reads'],
  needs: ['google'],
  story: {
    doing: () => 'Reading your calendars',
    done: (_, { summary }) => summary ?? 'Read your calendars',
  },
  run: listCalendars,
})
