import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { removeAutomation } from '../engine/automations/records/change-automation.ts'
import { findAutomation } from '../engine/automations/records/records.ts'
import { automationRow } from '../engine/automations/views/rows.ts'

export const fn = defineFunction({
  name: 'lab.remove_automation',
  tier: 'action',
  says: 'Remove an automation of Lab for good, with its revisions and runs; what it is doing stops',
  input: z.object({ id: z.string().min(1) }),
  effect: ['deletes'],
  story: {
    doing: () => 'Removing an automation',
    done: (_, { summary }) => summary ?? 'Removed it',
  },
  settle: ({ id }) => ({ doing: `Removing the automation “${findAutomation(id).title}”` }),
  run({ id }) {
    const data = automationRow(findAutomation(id))
    removeAutomation(id)
    return { summary: `Removed “${data.name}”.`, data }
  },
})
