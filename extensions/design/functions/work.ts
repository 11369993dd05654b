import { z } from 'zod'
import { defineFunction, missing } from '#packages/contracts'
import { asTarget } from '#packages/parts/src/design/devices.ts'
import { targetInput } from '../engine/folder/targets.ts'
import { workOf } from '../engine/task/work-of.ts'

export const fn = defineFunction({
  name: 'design.work',
  tier: 'tool',
  says: 'A Design task’s progress: its design, its screens as they come (pictures, live address), the next one, who draws, and how it ended',
  input: z.object({
    task: z.string().min(1).describe('a task’s id'),
    on: targetInput().optional().describe('the target that the card shows'),
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading a design task',
    done: (_, { summary }) => summary || 'Read',
  },
  async run({ task, on }) {
    const work = await workOf(task, asTarget(on))
    if (!work) throw missing('That isn’t one of Design’s tasks.')
    const { name, pages, next, open } = work
    const drawnCount = pages.filter(({ state }) => state === 'drawn').length
    const more = next ? `, ${next} next` : ''
    const summary = `${name}: ${drawnCount} of ${pages.length} screens drawn${more}`
    return { summary, made: [], open, data: work }
  },
})
