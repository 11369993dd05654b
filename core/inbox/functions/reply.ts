import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { reply, whereTo } from '../engine/replies/reply.ts'
import { plainId } from '../engine/shared.ts'

export const fn = defineFunction({
  name: 'inbox.reply',
  tier: 'action',
  says: 'Send a reply as you, in the message’s own service, and mark it done',
  input: z.object({ item: z.string().min(1), text: z.string().trim().min(1) }),
  effect: ['sends'],
  asks: true,
  settle: ({ item }) => ({ to: whereTo(plainId(item)), covers: ['item'] }),
  story: {
    doing: () => 'Sending a reply',
    done: (_, { summary }) => summary ?? 'Sent',
  },
  run: ({ item, text }, ctx) => reply(plainId(item), text, ctx),
})
