import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { repo, time } from '../client/inputs.ts'
import { listNotifications } from '../notifications/list-notifications.ts'

export const fn = defineFunction({
  name: 'github.notifications',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'List your GitHub notifications, newest first: unread ones, or with `all` read ones too',
    ACCOUNT,
  ),
  input: z.object({
    repo: repo.optional(),
    all: z.boolean().default(false),
    since: time.optional(),
    // GitHub gives no more of these at once.
    count: z.int().min(1).max(50).default(30),
  }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: () => 'Reading your GitHub notifications',
    done: (_, { summary }) => summary ?? 'Read your notifications',
  },
  run: (input, { now }) => listNotifications(input, now()),
})
