import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { namedItems } from '../engine/items/named-items.ts'
import { messagesIn } from '../engine/labels/rename.ts'
import { unmarkForYou } from '../engine/views/for-you.ts'

export const fn = defineFunction({
  name: 'inbox.remove_foryou',
  tier: 'action',
  says: 'Take messages out of the person’s For You; they stay in New as they were',
  input: z.object({ item: z.union([z.string().min(1), z.array(z.string().min(1))]) }),
  output: z.object({ items: z.array(z.string()) }),
  effect: ['changes'],
  story: {
    doing: ({ item }) =>
      `Taking ${Array.isArray(item) ? messagesIn(item.length) : 'a message'} out of For You`,
    done: (_, { summary }) => summary ?? 'Out of For You',
  },
  run({ item }) {
    const there = namedItems(item).filter(({ foryou }) => foryou)
    if (there.length > 0) unmarkForYou(there)
    const [one, ...more] = there
    const many = more.length > 0 ? `: ${messagesIn(there.length)}` : ''
    return {
      summary: one ? `Out of For You${many}` : 'It wasn’t in For You',
      data: { items: there.map(({ id }) => id) },
    }
  },
})
