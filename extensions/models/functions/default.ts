import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { readDefaults } from '../engine/who/read-defaults.ts'

export const fn = defineFunction({
  name: 'models.default',
  tier: 'read',
  says: 'Who does each kind of work by default, and what it costs; app "*" has the shared ones',
  input: z.object({ app: z.string().optional(), role: z.string().optional() }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading who does which work',
    done: () => 'Read who does which work',
  },
  run: readDefaults,
})
