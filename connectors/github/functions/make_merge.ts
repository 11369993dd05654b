import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { askAboutPull } from '../changes/ask-about-pull.ts'
import { mergePull } from '../changes/merge.ts'
import { ACCOUNT } from '../client/account-words.ts'
import { number, repo } from '../client/inputs.ts'
import { MERGES } from '../repos/merges.ts'

export const fn = defineFunction({
  name: 'github.make_merge',
  app: 'github',
  tier: 'action',
  says: withAccount('Merge a GitHub pull request', ACCOUNT),
  input: z.object({
    repo,
    number,
    method: z.enum(MERGES).optional().describe('The first that the repository allows unless given'),
    commit: z.string().optional().describe('The sha of the newest that was looked at'),
  }),
  effect: ['changes', 'sends'],
  needs: ['github'],
  story: {
    doing: (input) => `Merging #${input.number} in ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Merged the pull request',
  },
  settle: (input, ctx) => (ctx.caller.user ? undefined : askAboutPull(input, 'Merge', ctx)),
  run: mergePull,
})
