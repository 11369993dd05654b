import { z } from 'zod'
import { defineFunction, isRecord } from '#packages/contracts'
import { bound } from '../engine/bound.ts'

export const fn = defineFunction({
  name: 'chat.add_card',
  tier: 'action',
  says: 'Show the person a card for a setup only they can do, and wait for it: connect (connector), provider or key (provider), helper (helper), device, open (place)',
  input: z.object({
    element: z.enum(['connect', 'provider', 'key', 'helper', 'device', 'open']),
    connector: z.string().optional(),
    helper: z.string().optional(),
    provider: z.string().optional(),
    place: z.string().optional(),
    why: z.string(),
  }),
  effect: ['makes'],
  asks: true,
  story: {
    doing: () => 'Offering a card',
    done: (_, { data }) => (isRecord(data) && data.offered ? 'Offered a card' : 'Offered no card'),
  },
  run: (args, ctx) => bound().offerCard(args, ctx),
})
