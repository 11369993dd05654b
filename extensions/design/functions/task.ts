import { defineFunction, TASK_JOB } from '#packages/contracts'
import { drawPrice } from '../engine/asks/draw-price.ts'
import { shortLine } from '../engine/asks/short-line.ts'
import { drawTask } from '../engine/asks/task.ts'
import { drawingsIn, TASK_INPUT } from '../engine/asks/task-input.ts'

export const fn = defineFunction({
  name: 'design.task',
  tier: 'action',
  says: 'Make screens: a design (a small React app) of one or more screens, drawn, checked and kept as versions by Design',
  input: TASK_INPUT,
  effect: ['makes', 'changes', 'spends'],
  makes: 'project',
  who: { role: 'pages' },
  neighbours: ['studio.image', 'code.change'],
  undo: 'Stop it; the design stays as it was.',
  estimate: (input) => drawPrice(input, drawingsIn(input)),
  story: {
    doing: ({ goal }) => `Design: ${shortLine(goal, 70)}`,
    done: (_, { summary }) => summary || 'Design is working on it',
  },
  background: TASK_JOB,
  run: drawTask,
})
