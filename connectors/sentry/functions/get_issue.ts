import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { issue } from '../client/inputs.ts'
import { readIssue } from '../issues/read-issue.ts'

export const fn = defineFunction({
  name: 'sentry.get_issue',
  tier: 'read',
  says: withAccount(
    'One Sentry issue (its link, number or short id like WEB-1A3) with its latest event: the error, the top frames of its stack, its tags and the link',
    ACCOUNT,
  ),
  input: z.object({
    issue,
    org: z.string().optional().describe('the organization, when the token sees more than one'),
  }),
  output: z.object({
    id: z.string(),
    short: z.string(),
    title: z.string(),
    culprit: z.string().optional(),
    level: z.string().optional(),
    count: z.number(),
    users: z.number(),
    firstSeen: z.string(),
    lastSeen: z.string(),
    project: z.string().optional(),
    regressed: z.boolean().optional(),
    link: z.string(),
    status: z.string().optional(),
    event: z
      .object({
        id: z.string(),
        at: z.string(),
        message: z.string(),
        frames: z.array(
          z.object({ at: z.string(), code: z.string().optional(), app: z.boolean().optional() }),
        ),
        tags: z.record(z.string(), z.string()),
        link: z.string(),
      })
      .optional(),
  }),
  effect: ['reads'],
  needs: ['sentry'],
  story: {
    doing: ({ issue }) => `Reading the Sentry issue ${issue}`,
    done: (_, { summary }) => summary ?? 'Read the issue',
  },
  run: readIssue,
})
