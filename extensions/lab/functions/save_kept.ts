import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { HOWS } from '../engine/data/keep/keep-model.ts'
import { runSaveKept } from '../engine/functions/experiments/save-kept.ts'

const text = z.string().optional()

export const fn = defineFunction({
  name: 'lab.save_kept',
  tier: 'action',
  says: 'Keep what works in a Lab experiment: a model (to the shelf and Models, run by its function lab.<verb_noun>), a step (a file of the place) as a function lab.<verb_noun>, a table as a dataset in the Library, or a tool kept here only to the tools shelf (tool: "tools/<name>"); an agent’s keep asks the person first',
  input: z.object({
    experiment: z.string().min(1),
    name: z.string().min(1),
    model: text,
    how: z.enum(HOWS).optional(),
    function: text,
    classifies: z.union([z.array(z.string()), z.string()]).optional(),
    predict: text,
    score: text,
    base: text,
    step: z.union([z.string(), z.number()]).optional(),
    takes: text,
    gives: text,
    says: text,
    table: text,
    tool: text,
    version: text,
    source: text,
  }),
  effect: ['makes'],
  asks: true,
  undo: 'Remove it from its shelf in Lab.',
  story: {
    doing: ({ name }) => `Keeping ${name}`,
    done: (_, { summary }) => summary || 'Kept',
  },
  run: runSaveKept,
})
