import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { ownPerson } from '../people/own-person.ts'

export const fn = defineFunction({
  name: 'slack.me',
  tier: 'read',
  says: withAccount('Who you are on Slack: your name, handle, title and workspace', ACCOUNT),
  input: z.object({}),
  effect: ['reads'],
  needs: ['slack'],
  story: {
    doing: () => 'Looking up who you are on Slack',
    done: (_, { summary }) => summary ?? 'Looked you up',
  },
  run: ownPerson,
})
