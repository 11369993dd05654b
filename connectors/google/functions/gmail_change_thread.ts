import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { changeThread } from '../gmail/change-thread.ts'

const labels = z.array(z.string().min(1)).optional()

export const fn = defineFunction({
  name: 'gmail.change_thread',
  app: 'google',
  tier: 'action',
  says: withAccount(
    'Put Gmail labels on a thread or take them off (`add`, `remove`: INBOX to archive, UNREAD to mark it unread, or a label of yours by name); gives back its labels now',
    ACCOUNT,
  ),
  input: z.object({ thread: z.string().min(1), add: labels, remove: labels }),
  output: z.object({ thread: z.string(), labels: z.array(z.string()) }),
  effect: ['changes'],
  needs: ['google'],
  undo: 'Put the labels back in Gmail.',
  story: {
    doing: () => 'Changing a Gmail thread’s labels',
    done: (_, { summary }) => summary ?? 'Changed the thread',
  },
  run: changeThread,
})
