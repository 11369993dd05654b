import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { editIn } from '../engine/press/edit-in.ts'

export const fn = defineFunction({
  name: 'design.edit',
  tier: 'tool',
  says: 'Edit a screen directly, no model: the words of one element or component use, or one of its props (a choice, a toggle, words)',
  input: z.object({
    project: z.string().min(1),
    at: z
      .string()
      .min(1)
      .describe('where the element is: its file, line and column, as in screens/Home.tsx:12:8'),
    field: z.enum(['words', 'prop']),
    prop: z.string().optional(),
    value: z.union([z.string(), z.number(), z.boolean()]),
  }),
  effect: ['changes'],
  story: {
    doing: () => 'Editing a screen',
    done: (_, { summary }) => summary || 'Edited',
  },
  run: editIn,
})
