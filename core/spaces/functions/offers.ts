import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { namedSpace } from '../engine/asked/named-space.ts'
import { offersCard } from '../engine/asked/offers-card.ts'

export const fn = defineFunction({
  name: 'spaces.offers',
  tier: 'read',
  says: 'What a space can take, in each service’s own words: for every connected service, this Mac, the web and our apps, each item it offers (its `kind` for spaces.source, how it is picked, what the space gets), and what the services not connected yet would offer; with `space`, how many of each it has',
  input: z.object({ space: z.string().optional().describe('its id or name') }),
  effect: ['reads'],
  story: {
    doing: () => 'Looking at what a space can hold',
    done: (_, { summary }) => summary ?? 'Looked',
  },
  run: ({ space }) => offersCard(space === undefined ? undefined : namedSpace(space)),
})
