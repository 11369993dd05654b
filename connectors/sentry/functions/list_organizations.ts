import { z } from 'zod'
import { count, defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { client } from '../client/index.ts'

export const fn = defineFunction({
  name: 'sentry.list_organizations',
  tier: 'read',
  says: withAccount('The Sentry organizations your token sees: each one’s slug and name', ACCOUNT),
  input: z.object({}),
  effect: ['reads'],
  needs: ['sentry'],
  story: {
    doing: () => 'Reading your Sentry organizations',
    done: (_, { summary }) => summary ?? 'Read your organizations',
  },
  async run() {
    const orgs = (await client.orgs()).map(({ slug, name }) => ({ slug, name: name || slug }))
    const names = orgs.map(({ name }) => name).join(', ')
    const summary = orgs.length
      ? `${count(orgs.length, 'organization')} on Sentry: ${names}`
      : 'The token sees no organization on Sentry'
    return { summary, data: orgs }
  },
})
