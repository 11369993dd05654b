import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { destinationOf, reply } from '../engine/replies/reply.ts'

export const fn = defineFunction({
  name: 'inbox.reply',
  tier: 'action',
  says: 'Send a reply as you, in the message’s own service, and mark it done',
  input: z.object({
    item: z
      .union([z.string().min(1), z.record(z.string(), z.unknown())])
      .describe('its id, or the message as an automation reads it'),
    text: z.string().trim().min(1),
  }),
  effect: ['sends'],
  asks: true,
  async settle({ item }, ctx) {
    const { where } = await destinationOf(item, ctx)
    return { to: where, covers: ['item'] }
  },
  story: {
    doing: () => 'Sending a reply',
    done: (_, { summary }) => summary ?? 'Sent',
  },
  run: ({ item, text }, ctx) => reply(item, text, ctx),
})
