import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { findPeople } from '../gmail/find-people.ts'

export const fn = defineFunction({
  name: 'gmail.people',
  app: 'google',
  tier: 'read',
  says: withAccount(
    'Find people you write with in Gmail by name or address: each one’s name, email address, how many of the latest matching messages are with them, and when the last was',
    ACCOUNT,
  ),
  input: z.object({
    words: z.string().min(1),
    count: z.int().min(1).max(50).default(10),
  }),
  effect: ['reads'],
  needs: ['google'],
  story: {
    doing: ({ words }) => `Looking for “${words}” in Gmail`,
    done: (_, { summary }) => summary ?? 'Looked',
  },
  run: findPeople,
})
