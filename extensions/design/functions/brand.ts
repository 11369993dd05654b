import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { brandIn } from '../engine/press/brand-in.ts'

export const fn = defineFunction({
  name: 'design.brand',
  tier: 'tool',
  says: 'Brands across designs: list them, make one from a design’s system, use one in a design, or update a design to its brand’s latest',
  input: z.object({
    action: z.enum(['list', 'make', 'use', 'update']).default('list'),
    project: z.string().optional(),
    name: z.string().optional(),
    assets: z.array(z.string()).optional().describe('the assets that a made brand takes'),
  }),
  effect: ['reads', 'changes'],
  story: {
    doing({ action, name = '' }) {
      if (action === 'make') return 'Making a brand'
      if (action === 'use') return `Using the brand ${name}`
      return action === 'update' ? 'Updating a design to its brand' : 'Listing brands'
    },
    done: (_, { summary }) => summary || 'Done',
  },
  run: brandIn,
})
