import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { automationRows } from '../engine/automations/views/rows.ts'

export const fn = defineFunction({
  name: 'lab.list_automations',
  tier: 'read',
  says: 'Lab’s automations: what each listens to, whether it is approved and on, and how it went last',
  input: z.object({}),
  effect: ['reads'],
  story: {
    doing: () => 'Looking at Lab’s automations',
    done: (_, { summary }) => summary ?? 'Looked at Lab’s automations',
  },
  run() {
    const rows = automationRows()
    return { summary: count(rows.length, 'automation'), data: { rows } }
  },
})
