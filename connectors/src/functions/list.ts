import { z } from 'zod'
import { defineFunction, present } from '#packages/contracts'
import { bound } from '../bound.ts'

export const fn = defineFunction({
  name: 'connectors.list',
  tier: 'read',
  says: 'What is connected and what could be: the services we know, and your own MCP servers and APIs with their tools',
  input: z.object({}),
  effect: ['reads'],
  story: {
    doing: () => 'Looking at your connectors',
    done: (_, { summary }) => summary || 'Looked',
  },
  async run() {
    const { services, own } = bound()
    const all = await services.list()
    const mine = own.list()
    const connected = all.filter(({ accounts }) => accounts.length)
    const others = all
      .filter(({ accounts }) => !accounts.length)
      .toSorted((a, b) => a.name.localeCompare(b.name))
    const names = connected.map(({ name }) => name).join(', ')
    const ownNames = mine.map(({ title, name }) => title || name).join(', ')
    return {
      summary: `${connected.length} connected${names && ` (${names})`}${mine.length ? `, and ${mine.length} of your own (${ownNames})` : ''}`,
      // A long answer is cut at its end: what is there comes first.
      data: {
        own: mine,
        services: [...connected, ...others].map(
          ({ id, name, state, accounts, unfinished, notYet, can }) =>
            present({
              id,
              name,
              state,
              accounts: accounts.length
                ? accounts.map(({ id, who, failed }) => present({ id, who, failed }))
                : undefined,
              failed: unfinished,
              notYet,
              can,
            }),
        ),
      },
    }
  },
})
