import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { whoIAm } from '../account/me.ts'
import { ACCOUNT } from '../client/account-words.ts'

export const fn = defineFunction({
  name: 'github.me',
  app: 'github',
  tier: 'read',
  says: withAccount('Who you are on GitHub, with your organisations', ACCOUNT),
  input: z.object({}),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: () => 'Asking GitHub who you are',
    done: (_, { summary }) => summary ?? 'Asked GitHub who you are',
  },
  run: whoIAm,
})
