import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { SECTIONS } from '#packages/models'
import { listModels } from '../engine/library/list-models.ts'

export const fn = defineFunction({
  name: 'models.list',
  tier: 'read',
  says: 'The models in your library; provider is a provider’s name, mac, plan, or nothing for those that nothing runs now; can is what they take',
  input: z.object({
    provider: z.string().optional(),
    section: z.enum(SECTIONS).optional(),
    can: z.enum(['words', 'pictures', 'files', 'video', 'sound']).optional(),
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading your models',
    done: (_, { summary }) => summary || 'Read your models',
  },
  run: listModels,
})
