import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { listExperiments } from '../engine/functions/experiments/list-experiments.ts'

export const fn = defineFunction({
  name: 'lab.list_experiments',
  tier: 'read',
  says: 'Lab’s experiments, the latest first, each with its question, its last card and what it spent',
  input: z.object({
    words: z.string().optional().describe('only those whose question has all of them'),
  }),
  output: z.object({
    rows: z.array(
      z.object({
        experiment: z.string(),
        question: z.string(),
        when: z.number(),
        spent: z.string(),
        last_card: z.string().optional(),
        forked_from: z.object({ experiment: z.string(), run: z.number().optional() }).optional(),
      }),
    ),
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Looking at Lab’s experiments',
    done: (_, { summary }) => summary || 'Looked at Lab’s experiments',
  },
  run({ words }) {
    const rows = listExperiments(words)
    return { summary: count(rows.length, 'experiment'), data: { rows } }
  },
})
