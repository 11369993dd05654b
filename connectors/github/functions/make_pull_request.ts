import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { firstLine } from '../changes/make-issue.ts'
import { makePullRequest } from '../changes/make-pull-request.ts'
import { ACCOUNT } from '../client/account-words.ts'
import { repo } from '../client/inputs.ts'
import { repoOf } from '../repos/page.ts'

export const fn = defineFunction({
  name: 'github.make_pull_request',
  app: 'github',
  tier: 'action',
  says: withAccount('Open a GitHub pull request from a branch that was pushed, as you', ACCOUNT),
  input: z.object({
    repo,
    from: z.string().trim().min(1).describe('The branch with the change'),
    into: z.string().optional().describe('The default branch unless given'),
    title: z.string(),
    body: z.string().optional(),
  }),
  output: z.object({ number: z.number(), link: z.string() }),
  effect: ['makes', 'sends'],
  needs: ['github'],
  story: {
    doing: (input) => `Making a pull request in ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Made the pull request',
  },
  settle({ repo, from, into, title }) {
    const to = repoOf(repo)
    const branches = { from, into: into?.trim() || 'the default branch' }
    return {
      title: `Make a pull request in ${to}?`,
      to,
      card: { title: firstLine(title), ...branches },
    }
  },
  run: makePullRequest,
})
