import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { MAKING_FIELDS } from '../engine/making/work/making-input.ts'
import { priceAsk } from '../engine/making/work/price-asks.ts'

export const fn = defineFunction({
  name: 'studio.price',
  tier: 'read',
  says: 'What a picture, video, sound or words about media would cost on each model that could make it, before anything is sent',
  input: z.object({
    kind: z.enum(['image', 'video', 'sound', 'text']).default('image'),
    mode: z.string().optional().describe('as studio.image and its kin name it'),
    ...MAKING_FIELDS,
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Working out a price',
    done: (_, { summary }) => summary ?? 'Priced it',
  },
  run: ({ kind, ...input }) => priceAsk(kind, input),
})
