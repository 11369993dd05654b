import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { issue } from '../client/inputs.ts'
import { changeIssue } from '../issues/change-issue.ts'

export const fn = defineFunction({
  name: 'sentry.change_issue',
  tier: 'action',
  says: withAccount(
    'Resolve an issue in Sentry (its link, number or short id), in the next release (`next`), or ignore it (`to: ignored`). Asks you first',
    ACCOUNT,
  ),
  input: z.object({
    issue,
    to: z.enum(['resolved', 'ignored']).default('resolved').describe('resolved, or ignored'),
    next: z.boolean().optional().describe('resolved once the next release ships'),
    org: z.string().optional(),
  }),
  output: z.object({
    id: z.string(),
    short: z.string(),
    status: z.enum(['resolved', 'ignored']),
    link: z.string(),
  }),
  effect: ['changes'],
  needs: ['sentry'],
  asks: true,
  undo: 'Mark it unresolved again in Sentry.',
  story: {
    doing: ({ issue, to }) => `${to === 'ignored' ? 'Ignoring' : 'Resolving'} ${issue} in Sentry`,
    done: (_, { summary }) => summary ?? 'Changed the issue in Sentry',
  },
  run: changeIssue,
})
