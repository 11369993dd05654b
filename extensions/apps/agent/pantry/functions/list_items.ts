import { defineFunction, z } from '@tessary/extension-sdk'
import { itemsIn } from '../lib/items.ts'

export const fn = defineFunction({
  name: 'pantry.list_items',
  tier: 'read',
  says: 'List what the person has at home, and how much of it',
  effect: ['reads'],
  input: z.object({}),
  doing: 'Looking into the pantry',
  done: 'Looked into the pantry',
  run(_, { folders }) {
    const items = itemsIn(folders)
    return { summary: `${items.length} in the pantry`, data: items }
  },
})
