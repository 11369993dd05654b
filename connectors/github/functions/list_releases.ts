import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { count, repo } from '../client/inputs.ts'
import { listReleases } from '../repos/releases.ts'

export const fn = defineFunction({
  name: 'github.list_releases',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'List a GitHub repository’s releases, newest first, with their notes; public ones need no account',
    ACCOUNT,
  ),
  input: z.object({ repo, count: count(30) }),
  effect: ['reads'],
  account: 'any',
  story: {
    doing: (input) => `Reading the releases of ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Read the releases',
  },
  run: listReleases,
})
