import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { issue } from '../client/inputs.ts'
import { listEvents } from '../issues/list-events.ts'

export const fn = defineFunction({
  name: 'sentry.list_events',
  tier: 'read',
  says: withAccount(
    'The recent events of a Sentry issue (its link, number or short id), newest first: when, what it said, its environment and release, and its link',
    ACCOUNT,
  ),
  input: z.object({
    issue,
    org: z.string().optional(),
    count: z.int().min(1).max(50).default(10),
  }),
  effect: ['reads'],
  needs: ['sentry'],
  story: {
    doing: ({ issue }) => `Reading the events of ${issue} in Sentry`,
    done: (_, { summary }) => summary ?? 'Read the events',
  },
  run: listEvents,
})
