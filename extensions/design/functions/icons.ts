import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { iconsIn } from '../engine/press/icons-in.ts'

export const fn = defineFunction({
  name: 'design.icons',
  tier: 'tool',
  says: 'A design’s icon sets: list them, pick which shipped sets it draws with, add your own SVGs, or search the picked sets',
  input: z.object({
    project: z.string().min(1),
    action: z.enum(['list', 'pick', 'add', 'search']).default('list'),
    sets: z.array(z.string()).optional(),
    files: z.array(z.object({ name: z.string(), svg: z.string() })).optional(),
    q: z.string().optional(),
  }),
  effect: ['reads', 'changes'],
  story: {
    doing({ action }) {
      if (action === 'pick') return 'Picking icon sets'
      return action === 'add' ? 'Adding your icons' : 'Looking at icons'
    },
    done: (_, { summary }) => summary || 'Done',
  },
  run: iconsIn,
})
