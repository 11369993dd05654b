import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { assignIssue, whomItGoesTo } from '../issues/assign-issue.ts'

export const fn = defineFunction({
  name: 'sentry.change_assignee',
  tier: 'action',
  says: withAccount(
    'Assign a Sentry issue (its link, number or short id) to someone (`to`: user:<id> or team:<id>, as Sentry names them), or to nobody (empty)',
    ACCOUNT,
  ),
  input: z.object({
    issue: z.string().min(1),
    to: z.string(),
    org: z.string().optional(),
  }),
  output: z.object({
    id: z.string(),
    short: z.string(),
    assigned: z.string().nullable(),
    link: z.string(),
  }),
  effect: ['changes', 'sends'],
  needs: ['sentry'],
  undo: 'Assign it back in Sentry.',
  story: {
    doing: ({ issue }) => `Assigning ${issue} in Sentry`,
    done: (_, { summary }) => summary ?? 'Assigned it in Sentry',
  },
  settle: (assignment, { caller }) => (caller.user ? undefined : whomItGoesTo(assignment)),
  run: assignIssue,
})
