import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { versionIn } from '../engine/press/version-in.ts'

export const fn = defineFunction({
  name: 'design.version',
  tier: 'tool',
  says: 'List a design’s versions, go back to one, or undo the newest',
  input: z.object({
    project: z.string().min(1),
    action: z.enum(['list', 'go-back', 'undo']).default('list'),
    version: z.number().int().optional(),
  }),
  effect: ['reads', 'changes'],
  story: {
    doing({ action, version }) {
      if (action === 'list') return 'Reading versions'
      return action === 'undo' ? 'Undoing the newest version' : `Going back to v${version ?? ''}`
    },
    done: (_, { summary }) => summary || 'Done',
  },
  run: versionIn,
})
