import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { componentIn } from '../engine/press/component-in.ts'

export const fn = defineFunction({
  name: 'design.component',
  tier: 'read',
  says: 'A design’s components: list them with their props and where each is used, or get one with its code and examples',
  input: z.object({ project: z.string().min(1), name: z.string().optional() }),
  effect: ['reads'],
  story: {
    doing: ({ name }) => (name ? `Looking at ${name}` : 'Listing a design’s components'),
    done: (_, { summary }) => summary || 'Read',
  },
  run: ({ project, name }) => componentIn(project, name),
})
