import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { pickIn } from '../engine/press/pick-in.ts'

export const fn = defineFunction({
  name: 'design.pick',
  tier: 'tool',
  says: 'Make one of the options the design’s next version',
  input: z.object({
    option: z.string().min(1).describe('"<project>/<option>", or an option’s id alone'),
    project: z.string().optional(),
  }),
  effect: ['changes'],
  story: {
    doing: () => 'Picking an option',
    done: (_, { summary }) => summary || 'Picked',
  },
  run: ({ option, project }) => pickIn(option, project),
})
