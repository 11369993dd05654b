import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { contentIn } from '../engine/press/content-in.ts'

export const fn = defineFunction({
  name: 'design.content',
  tier: 'tool',
  says: 'A design’s sample content (the JSON files its screens read): list them, get one, or set one',
  input: z.object({
    project: z.string().min(1),
    action: z.enum(['list', 'get', 'set']).default('list'),
    file: z.string().optional(),
    value: z.unknown().optional().describe('any JSON value'),
  }),
  effect: ['reads', 'changes'],
  story: {
    doing: ({ action, file = '' }) =>
      action === 'set' ? `Changing the content: ${file}` : 'Reading a design’s content',
    done: (_, { summary }) => summary || 'Done',
  },
  run: contentIn,
})
