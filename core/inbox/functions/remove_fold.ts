import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { namedItems } from '../engine/items/named-items.ts'
import { unfold } from '../engine/labels/refold.ts'
import { messagesIn } from '../engine/labels/rename.ts'

export const fn = defineFunction({
  name: 'inbox.remove_fold',
  tier: 'action',
  says: 'Unfold messages: each back in the Inbox list as its own row, out of the fold it was in',
  input: z.object({ item: z.union([z.string().min(1), z.array(z.string().min(1))]) }),
  output: z.object({ items: z.array(z.string()) }),
  effect: ['changes'],
  story: {
    doing: ({ item }) => `Unfolding ${Array.isArray(item) ? messagesIn(item.length) : 'a message'}`,
    done: (_, { summary }) => summary ?? 'Unfolded',
  },
  run({ item }) {
    const folded = namedItems(item).filter(({ fold }) => fold)
    unfold(folded)
    const [one, ...more] = folded
    const many = more.length > 0 ? `: ${messagesIn(folded.length)}` : ''
    return {
      summary: one ? `Back in the list${many}` : 'It wasn’t in a fold',
      data: { items: folded.map(({ id }) => id) },
    }
  },
})
