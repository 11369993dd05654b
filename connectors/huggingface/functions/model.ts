import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/addresses.ts'
import { readModel } from '../hub/model.ts'
import { HUB_NAME } from '../hub/name.ts'

export const fn = defineFunction({
  name: 'huggingface.model',
  tier: 'read',
  says: withAccount(
    'One model on Hugging Face: what it does, its files and how much it is used',
    ACCOUNT,
  ),
  input: z.object({ name: HUB_NAME }),
  effect: ['reads'],
  account: 'any',
  story: {
    doing: ({ name }) => `Reading ${name} on Hugging Face`,
    done: (_, { summary }) => summary || 'Read the model',
  },
  run: ({ name }) => readModel(name),
})
