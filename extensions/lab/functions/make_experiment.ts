import { z } from 'zod'
import { byInput, defineFunction } from '#packages/contracts'
import { ROLE } from '../engine/calls/who.ts'
import { runMakeExperiment } from '../engine/functions/experiments/make-experiment.ts'
import { taskPrice } from '../engine/tasks/task-price.ts'

export const fn = defineFunction({
  name: 'lab.make_experiment',
  tier: 'action',
  says: 'Take the chat beside a tool’s or a file’s tab to a new experiment of Lab; with a goal, its agent starts on that there. The chat beside the tab stays',
  input: z.object({
    at: z.string().optional().describe('the tab: tool:<id> or file:documents/…; yours when absent'),
    goal: z.string().optional(),
    by: byInput,
  }),
  effect: ['makes', 'spends'],
  asks: true,
  who: { role: ROLE.role },
  undo: 'Delete the experiment; the chat beside the tab is still there.',
  estimate: taskPrice,
  story: {
    doing: () => 'Taking a chat to an experiment',
    done: (_, { summary }) => summary || 'Took the chat',
  },
  run: runMakeExperiment,
})
