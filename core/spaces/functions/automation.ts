import { z } from 'zod'
import { byInput, defineFunction, TASK_JOB } from '#packages/contracts'
import { ACTIONS, act, SAID } from '../engine/automation-acts/act.ts'
import { AGENT_ROLE } from '../engine/shared.ts'

const value = z.union([z.string(), z.number(), z.boolean()])

export const fn = defineFunction({
  name: 'spaces.automation',
  tier: 'action',
  says: 'A space’s automations: set-up (the automation agent writes one from what you want; nothing runs on its own until you approve it in Spaces), change (the agent changes one, in its thread), runs (what its last runs gave back, or one run step by step), pause, resume, values, trash; approve, put-back and run (once now, the code as it is) only from your press in Spaces',
  input: z.object({
    space: z.string().min(1).describe('its id or name'),
    action: z.enum(ACTIONS),
    name: z.string().max(60).optional().describe('which one; every action but set-up'),
    want: z.string().max(1_000).optional().describe('set-up, change: the wish in one line'),
    revision: z
      .int()
      .min(1)
      .optional()
      .describe('put-back: which one; the approved one when left out'),
    hash: z.string().optional().describe('approve: the automation’s hash as it was shown'),
    files: z
      .record(z.string(), z.string().max(200_000).nullable())
      .optional()
      .describe('save: program.js and files under scripts/ by path; null removes one'),
    trigger: z
      .object({
        source: z.union([z.string(), z.array(z.string())]).optional(),
        every: z.string().max(40).optional(),
        webhook: z.boolean().optional(),
      })
      .nullable()
      .optional()
      .describe('when: what starts it; null for by hand'),
    values: z
      .record(z.string(), z.union([value, z.array(value)]))
      .optional()
      .describe('values: by the params’ names'),
    by: byInput,
    attach: z
      .array(z.string().min(1).max(1_000))
      .max(10)
      .optional()
      .describe('set-up, change: paths of files that come with the want'),
    run: z.string().max(80).optional().describe('runs: one run’s id, to read its steps'),
    limit: z.int().min(1).max(50).optional().describe('runs: how many; 5 when left out'),
    before: z.number().optional().describe('runs: only those that started before, in ms'),
  }),
  effect: ['changes', 'spends'],
  who: AGENT_ROLE,
  background: TASK_JOB,
  story: {
    doing: ({ action }) => SAID[action],
    done: (_, { summary }) => summary ?? 'Done',
  },
  run: act,
})
