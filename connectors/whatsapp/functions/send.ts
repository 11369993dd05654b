import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { notYet } from '../not-yet.ts'

export const fn = defineFunction({
  name: 'whatsapp.send',
  tier: 'action',
  says: 'Send a WhatsApp message as you',
  input: z.object({ chat: z.string().min(1), text: z.string().min(1) }),
  effect: ['sends'],
  needs: ['whatsapp'],
  story: {
    doing: ({ chat }) => `Sending a message to ${chat} on WhatsApp`,
    done: ({ chat }) => `Sent a message to ${chat}`,
  },
  // Before the person is asked whether to send it.
  settle() {
    throw notYet()
  },
  run() {
    throw notYet()
  },
})
