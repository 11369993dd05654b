import { z } from 'zod'
import { blocked, defineFunction, present } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { sendNotice } from '../engine/chats/writing/notice.ts'
import { noticeTo } from '../engine/chats/writing/notice-to.ts'
import { tessary } from '../engine/tessary.ts'

const text = z.string().min(1)

export const fn = defineFunction({
  name: 'tessary.send_notice',
  tier: 'action',
  says: 'Send a notice from an automated system to a friend (@handle) or a group (group:<id>, or its name): a title of one line, a few lines of text, and one press (a label and an https link) or none. It lands as a card headed “A notice from an automated system”, never as your own words',
  input: z.object({
    to: text,
    title: text,
    text,
    press: z.object({ label: text, link: text }).optional(),
  }),
  output: z.object({ id: z.string(), chat: z.string() }),
  effect: ['sends'],
  story: {
    doing: ({ to }) => `Sending a notice to ${to}`,
    done: (_, { summary }) => summary ?? 'Sent the notice',
  },
  settle({ to, title, text: words, press }) {
    const { chat, who, short } = noticeTo(runningTessary(), to)
    return {
      to: who,
      title: `Send this notice to ${short}?`,
      doing: `Sending a notice to ${short}`,
      key: chat,
      as: 'as a notice from an automated system',
      card: present({ element: 'notice', title, text: words, press }),
    }
  },
  async run({ to, ...given }) {
    const n = runningTessary()
    const { chat, short } = noticeTo(n, to)
    const id = await sendNotice(n, chat, given)
    return { summary: `Sent a notice to ${short}`, data: { id, chat } }
  },
})

function runningTessary() {
  const n = tessary()
  if (n.started) return n
  const { computer } = platformWords()
  throw blocked(
    `The Tessary isn’t started on this ${computer}.`,
    'Open the Tessary, then ask again.',
  )
}
