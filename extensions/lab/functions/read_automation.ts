import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { automationLink } from '../engine/automations/acting/outlets.ts'
import { openOf } from '../engine/automations/views/open-view.ts'

export const fn = defineFunction({
  name: 'lab.read_automation',
  tier: 'read',
  says: 'One automation of Lab: its program, how it stands, what its last check said, and its revisions',
  input: z.object({ id: z.string().min(1) }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading an automation',
    done: (_, { summary }) => summary ?? 'Read an automation',
  },
  run({ id }) {
    const data = openOf(id)
    const { name, standing } = data.automation
    return { summary: `“${name}”: ${standing}`, open: automationLink(id), data }
  },
})
