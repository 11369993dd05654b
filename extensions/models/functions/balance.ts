import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { balance } from '../engine/usage/balance.ts'

export const fn = defineFunction({
  name: 'models.balance',
  tier: 'read',
  says: 'The money left on OpenRouter, and what each paid provider got this month',
  input: z.object({}),
  effect: ['reads'],
  story: {
    doing: () => 'Reading what is left',
    done: (_, { summary }) => summary || 'Read what is left',
  },
  run: balance,
})
