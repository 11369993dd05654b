import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { readExperiment } from '../engine/functions/experiments/read-experiment.ts'
import { hashOfTab } from '../engine/tabs/address.ts'

export const fn = defineFunction({
  name: 'lab.read_experiment',
  tier: 'read',
  says: 'One experiment of Lab: its question and data, cards, runs, what it kept and spent; with a task of its, how far that turn is',
  input: z.object({
    experiment: z.string().min(1),
    task: z.string().optional().describe('as lab.task answered it'),
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading an experiment',
    done: (_, { summary }) => summary || 'Read an experiment',
  },
  run({ experiment, task }) {
    const data = readExperiment(experiment, task)
    return { summary: `Read “${data.title}”`, open: hashOfTab(experiment), data }
  },
})
