import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { findThreads } from '../gmail/find-threads.ts'

export const fn = defineFunction({
  name: 'gmail.search',
  app: 'google',
  tier: 'read',
  says: withAccount(
    'Find Gmail threads, newest first: by words (Gmail’s own search words work: from:, after:, is:unread) or by a label (Inbox, Starred, one of yours); your Inbox when neither is given',
    ACCOUNT,
  ),
  input: z.object({
    words: z.string().optional(),
    label: z.string().optional(),
    count: z.int().min(1).max(50).default(10),
  }),
  effect: ['reads'],
  needs: ['google'],
  story: {
    doing: ({ words, label }) =>
      words ? `Searching Gmail for “${words}”` : `Reading ${label || 'your Inbox'} in Gmail`,
    done: (_, { summary }) => summary ?? 'Searched Gmail',
  },
  run: findThreads,
})
