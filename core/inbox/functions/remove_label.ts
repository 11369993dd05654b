import { z } from 'zod'
import { defineFunction, missing } from '#packages/contracts'
import { foldersOf } from '../engine/automations/records/folders-of.ts'
import { AUTOMATIONS } from '../engine/labels/outputs.ts'
import { allUnder, unfold } from '../engine/labels/refold.ts'
import { messagesIn, stillSays } from '../engine/labels/rename.ts'

export const fn = defineFunction({
  name: 'inbox.remove_label',
  tier: 'action',
  says: 'Remove a label in Inbox: every message under it unfolded, each back in New as its own row; nothing is marked done. It says which automations fold into it, which fold there again on their next message',
  input: z.object({ label: z.string().trim().min(1) }),
  output: z.object({ label: z.string(), count: z.number(), automations: AUTOMATIONS }),
  effect: ['changes'],
  story: {
    doing: ({ label }) => `Removing the label “${label}”`,
    done: (_, { summary }) => summary ?? 'Removed',
  },
  run({ label }) {
    const messages = allUnder(label)
    if (messages.length === 0) throw missing(`There is no label “${label}”.`)
    const automations = foldersOf(label, messages)
    unfold(messages)
    const warning = stillSays(automations, label)
    return {
      summary: `Removed “${label}”: ${messagesIn(messages.length)} back in New.${warning}`,
      data: { label, count: messages.length, automations },
    }
  },
})
