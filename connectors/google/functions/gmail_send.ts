import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { askAboutMail } from '../gmail/ask-about-mail.ts'
import { sendMail } from '../gmail/send-mail.ts'

export const fn = defineFunction({
  name: 'gmail.send',
  app: 'google',
  tier: 'action',
  says: withAccount('Send an email from your Gmail, or reply in a thread', ACCOUNT),
  input: z
    .object({
      to: z.string().min(3),
      subject: z.string(),
      text: z.string().describe('May be empty above a forwarded mail'),
      reply_to: z.string().optional().describe('The id of the thread to reply in'),
      quote: z.string().optional().describe('A mail to forward, put below the text'),
    })
    .refine(({ text, quote }) => text !== '' || quote?.trim(), {
      path: ['text'],
      message: 'An email needs words.',
    }),
  effect: ['sends'],
  needs: ['google'],
  story: {
    doing: ({ to }) => `Sending an email to ${to}`,
    done: ({ to }) => `Sent an email to ${to}`,
  },
  settle: askAboutMail,
  run: async (mail) => ({ summary: `Sent to ${mail.to}`, data: await sendMail(mail) }),
})
