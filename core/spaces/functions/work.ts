import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { workCard } from '../engine/work/work-card.ts'
import { workedOn } from '../engine/work/worked-on.ts'

export const fn = defineFunction({
  name: 'spaces.work',
  tier: 'tool',
  says: 'The automation agent’s work as a Work card shows it: its last words, what it uses, what its check run found, and the gate',
  input: z.object({
    task: z.string().optional().describe('the task’s id'),
    space: z.string().optional().describe('its id or name, when there is no task'),
    automation: z.string().optional().describe('its name, when there is no task'),
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading an automation’s thread',
    done: () => 'Read the thread',
  },
  run({ task: id, ...named }, { tasks }) {
    const task = id ? tasks.get(id) : undefined
    return workCard(workedOn(task, named), task?.started)
  },
})
