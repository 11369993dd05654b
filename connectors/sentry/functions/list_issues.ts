import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { listIssues } from '../issues/list-issues.ts'

export const fn = defineFunction({
  name: 'sentry.list_issues',
  tier: 'read',
  says: withAccount(
    'The unresolved issues of a Sentry project (organization/project), newest first or most frequent first: what broke, how often, for how many people, first and last seen, where, and the link',
    ACCOUNT,
  ),
  input: z.object({
    project: z
      .string()
      .min(1)
      .describe(
        'organization/project, as in acme/web; the project alone when only one has that name',
      ),
    sort: z
      .enum(['newest', 'frequent', 'recent'])
      .default('newest')
      .describe('newest: first seen lately; frequent: the most events; recent: seen lately'),
    words: z
      .string()
      .optional()
      .describe(
        'Sentry search words, added to is:unresolved: by when (firstSeen:-24h, lastSeen:-7d), by whom (assigned:me, user.email:…), by tag (environment:production)',
      ),
    count: z.int().min(1).max(100).default(25),
  }),
  effect: ['reads'],
  needs: ['sentry'],
  story: {
    doing: ({ project }) => `Reading the open issues of ${project} in Sentry`,
    done: (_, { summary }) => summary ?? 'Read the issues',
  },
  run: listIssues,
})
