import { z } from 'zod'
import { defineFunction, present, withAccount } from '#packages/contracts'
import { firstLine, makeIssue } from '../changes/make-issue.ts'
import { ACCOUNT } from '../client/account-words.ts'
import { repo } from '../client/inputs.ts'
import { repoOf } from '../repos/page.ts'

export const fn = defineFunction({
  name: 'github.make_issue',
  app: 'github',
  tier: 'action',
  says: withAccount('Open an issue in a GitHub repository, as you', ACCOUNT),
  input: z.object({
    repo,
    title: z.string().min(1),
    body: z.string().optional(),
    labels: z.array(z.string().min(1)).optional(),
  }),
  output: z.object({ number: z.number(), link: z.string() }),
  effect: ['makes', 'sends'],
  needs: ['github'],
  story: {
    doing: (input) => `Making an issue in ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Made the issue',
  },
  settle({ repo, title, labels }) {
    const to = repoOf(repo)
    return {
      title: `Make an issue in ${to}?`,
      to,
      card: present({ title: firstLine(title), labels }),
    }
  },
  run: makeIssue,
})
