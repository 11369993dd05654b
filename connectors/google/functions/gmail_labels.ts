import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { listLabels } from '../gmail/labels.ts'

export const fn = defineFunction({
  name: 'gmail.labels',
  app: 'google',
  tier: 'read',
  says: withAccount('Your Gmail labels, and how many unread threads wait in your Inbox', ACCOUNT),
  input: z.object({}),
  effect: ['reads'],
  needs: ['google'],
  story: {
    doing: () => 'Reading your Gmail labels',
    done: (_, { summary }) => summary ?? 'Read your labels',
  },
  run: listLabels,
})
