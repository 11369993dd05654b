import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { removeModel } from '../engine/library/remove-model.ts'

export const fn = defineFunction({
  name: 'models.remove',
  tier: 'action',
  says: 'Take a model out of your library, and tell who does its work from then on',
  input: z.object({ model: z.string().min(1) }),
  effect: ['changes'],
  story: {
    doing: ({ model }) => `Taking ${model} out of your library`,
    done: (_, { summary }) => summary || 'Took a model out of your library',
  },
  undo: 'models.add with the same provider and model, or models.pick with restore for one of our picks',
  run: ({ model }) => removeModel(model),
})
