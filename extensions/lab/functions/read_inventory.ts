import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { runReadInventory } from '../engine/functions/tools/read-inventory.ts'

export const fn = defineFunction({
  name: 'lab.read_inventory',
  tier: 'read',
  says: 'Which tools and programs of Lab’s catalogue this device has, each with its version, where it is and how it came',
  input: z.object({ again: z.boolean().optional().describe('look anew, which takes a while') }),
  effect: ['reads'],
  story: {
    doing: () => 'Looking at the tools on this device',
    done: (_, { summary }) => summary || 'Looked',
  },
  run: runReadInventory,
})
