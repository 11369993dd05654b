import { z } from 'zod'
import { badInput, defineFunction } from '#packages/contracts'
import { spaceCard } from '../engine/asked/space-card.ts'
import { find, make } from '../engine/records/spaces.ts'

export const fn = defineFunction({
  name: 'spaces.make',
  tier: 'action',
  says: 'Make a new space, with its own planet',
  input: z.object({
    name: z.string().max(40),
    topic: z.string().max(160).optional().describe('one line on what it is for'),
    seed: z.string().max(40).optional().describe('which planet it gets; any text'),
  }),
  effect: ['changes'],
  story: {
    doing: ({ name }) => `Made the space “${name.trim()}”`,
    done: (_, { summary }) => summary ?? 'Made a space',
  },
  run({ name, topic, seed }) {
    const spaceName = name.trim()
    if (!spaceName) throw badInput('Give the space a name.')
    if (find(spaceName)) throw badInput(`There’s a space called “${spaceName}” already.`)
    return spaceCard(make(spaceName, topic, seed), `Made “${spaceName}”`)
  },
})
