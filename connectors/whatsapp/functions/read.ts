import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { notYet } from '../not-yet.ts'

export const fn = defineFunction({
  name: 'whatsapp.read',
  tier: 'read',
  says: 'Read a WhatsApp chat',
  input: z.object({ chat: z.string().min(1) }),
  effect: ['reads'],
  needs: ['whatsapp'],
  story: {
    doing: ({ chat }) => `Reading ${chat} on WhatsApp`,
    done: () => 'Read the chat',
  },
  run() {
    throw notYet()
  },
})
