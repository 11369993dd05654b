import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/addresses.ts'
import { readDataset } from '../hub/dataset.ts'
import { HUB_NAME } from '../hub/name.ts'

export const fn = defineFunction({
  name: 'huggingface.dataset',
  tier: 'read',
  says: withAccount('One dataset on Hugging Face: its splits and first rows', ACCOUNT),
  input: z.object({ name: HUB_NAME, split: z.string().optional() }),
  effect: ['reads'],
  account: 'any',
  story: {
    doing: ({ name }) => `Reading the dataset ${name}`,
    done: (_, { summary }) => summary || 'Read the dataset',
  },
  run: ({ name, split }) => readDataset(name, split),
})
