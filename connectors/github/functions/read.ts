import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { readSource } from '../sources/read-source.ts'

export const fn = defineFunction({
  name: 'github.read',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'Read a GitHub repository, issue, pull request or file by its link, as text; public ones need no account',
    ACCOUNT,
  ),
  input: z.object({ link: z.string().min(1).describe('A link to GitHub, or owner/name') }),
  effect: ['reads'],
  account: 'any',
  story: {
    doing: ({ link }) => `Reading ${link}`,
    done: (_, { summary }) => summary ?? 'Read it on GitHub',
  },
  async run({ link }) {
    const read = await readSource(link)
    return { summary: `Read ${read.title}`, data: read }
  },
})
