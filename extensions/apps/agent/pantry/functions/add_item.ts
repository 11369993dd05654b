import { defineFunction, z } from '@tessary/extension-sdk'
import { putItem } from '../lib/items.ts'

export const fn = defineFunction({
  name: 'pantry.add_item',
  tier: 'action',
  says: 'Put something into the pantry, or say anew how much there is of it',
  effect: ['changes'],
  input: z.object({
    name: z.string().trim().min(1),
    amount: z.string().trim().optional(),
  }),
  doing: 'Putting it into the pantry',
  done: 'Put it into the pantry',
  run({ name, amount }, { folders }) {
    const item = putItem(folders, name, amount)
    return { summary: `${item.name} is in the pantry`, data: item }
  },
})
