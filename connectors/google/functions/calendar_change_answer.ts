import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { answerInvitation, askAboutAnswer } from '../calendar/invitation.ts'
import { ACCOUNT } from '../client/account-words.ts'

const answer = z.enum(['yes', 'no', 'maybe'])

export const fn = defineFunction({
  name: 'calendar.change_answer',
  app: 'google',
  tier: 'action',
  says: withAccount(
    'Answer an invitation on your Google Calendar: yes, no or maybe (`answer`); the organizer is told',
    ACCOUNT,
  ),
  input: z.object({ event: z.string().min(1), answer }),
  output: z.object({ event: z.string(), answer, link: z.string() }),
  effect: ['changes', 'sends'],
  needs: ['google'],
  undo: 'Answer it again in Google Calendar.',
  story: {
    doing: (input) => `Answering ${input.answer} to an invitation`,
    done: (_, { summary }) => summary ?? 'Answered the invitation',
  },
  settle: askAboutAnswer,
  run: answerInvitation,
})
