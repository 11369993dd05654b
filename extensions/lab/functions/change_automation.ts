import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { changeAutomation } from '../engine/functions/change-automation.ts'

export const fn = defineFunction({
  name: 'lab.change_automation',
  tier: 'action',
  says: 'Approve an automation of Lab, turn it on or off, or rename it; the person is asked before it is approved or turned on',
  input: z.object({
    id: z.string().min(1),
    approve: z.boolean().optional(),
    hash: z.string().optional().describe('approve: the automation’s hash as it was shown'),
    on: z.boolean().optional(),
    backlog: z.boolean().optional().describe('on: act on the files already there too'),
    name: z.string().optional().describe('its new name'),
  }),
  effect: ['changes'],
  asks: true,
  story: {
    doing({ approve, on, name }) {
      if (approve) return 'Approving an automation'
      if (on !== undefined) return on ? 'Turning an automation on' : 'Turning an automation off'
      return `Naming an automation${name ? ` “${name}”` : ''}`
    },
    done: (_, { summary }) => summary ?? 'Changed it',
  },
  undo: 'Turn it off: it stops acting at once.',
  run: changeAutomation,
})
