import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { checkRun } from '../engine/automations/acting/check-run.ts'
import { automationLink } from '../engine/automations/acting/outlets.ts'
import { findAutomation } from '../engine/automations/records/records.ts'
import { automationRow } from '../engine/automations/views/rows.ts'

export const fn = defineFunction({
  name: 'lab.make_check',
  tier: 'action',
  says: 'Check an automation of Lab once, as it is written, on the newest thing it listens to: it does nothing, and says what it would do',
  input: z.object({ id: z.string().min(1) }),
  effect: ['runs'],
  story: {
    doing: () => 'Checking an automation',
    done: (_, { summary }) => summary ?? 'Checked it',
  },
  async run({ id }, ctx) {
    const { line } = await checkRun(id, { parent: ctx.run.id })
    return { summary: line, open: automationLink(id), data: automationRow(findAutomation(id)) }
  },
})
