import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { listProjects } from '../projects/list-projects.ts'

export const fn = defineFunction({
  name: 'sentry.list_projects',
  tier: 'read',
  says: withAccount(
    'The Sentry projects your token sees (or one organization’s), starred and your teams’ first: each as organization/project, with its platform',
    ACCOUNT,
  ),
  input: z.object({
    org: z.string().min(1).optional().describe('an organization’s slug; all of them when left out'),
  }),
  effect: ['reads'],
  needs: ['sentry'],
  story: {
    doing: ({ org }) =>
      org ? `Reading the Sentry projects of ${org}` : 'Reading your Sentry projects',
    done: (_, { summary }) => summary ?? 'Read your projects',
  },
  run: listProjects,
})
