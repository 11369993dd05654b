import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { runMakeCard } from '../engine/functions/experiments/make-card.ts'

export const fn = defineFunction({
  name: 'lab.make_card',
  tier: 'action',
  says: 'Show a file of an experiment’s place as a card in its chat: a picture, a table, sound, video, words (.md), or a chart (.chart.json: {mark, x, y, and rows or data})',
  input: z.object({
    experiment: z.string().min(1).optional().describe('yours when absent'),
    path: z.string().min(1).describe('from the place'),
    title: z.string().optional(),
  }),
  output: z.object({ path: z.string(), kind: z.string(), title: z.string(), n: z.number() }),
  effect: ['makes'],
  undo: 'Take the card away in the experiment; the file stays.',
  story: {
    doing: ({ path, title }) => `Showing ${title || path}`,
    done: (_, { summary }) => summary || 'Showed it',
  },
  run: runMakeCard,
})
