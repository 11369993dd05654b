import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { tokensIn } from '../engine/press/tokens-in.ts'

export const fn = defineFunction({
  name: 'design.tokens',
  tier: 'tool',
  says: 'A design’s colours in light and dark, its type, radii and spacing; or set one (light, dark or both) on every screen at once',
  input: z.object({
    project: z.string().min(1),
    name: z.string().optional(),
    light: z.string().optional(),
    dark: z.string().optional(),
  }),
  effect: ['reads', 'changes'],
  story: {
    doing: ({ name }) => (name ? `Changing ${name}` : 'Reading a design’s colours'),
    done: (_, { summary }) => summary || 'Read',
  },
  run: tokensIn,
})
