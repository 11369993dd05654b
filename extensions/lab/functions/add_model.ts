import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { runAddModel } from '../engine/functions/experiments/add-model.ts'

export const fn = defineFunction({
  name: 'lab.add_model',
  tier: 'action',
  says: 'Pull a model or a dataset from Hugging Face or Ollama onto Lab’s shelf for an experiment. The person presses Pull on its box first; it answers as the pull starts, and your next turn is told when it is there',
  input: z.object({
    experiment: z.string().min(1).optional().describe('yours when absent'),
    model: z.string().optional().describe('owner/name, or Ollama’s name:tag'),
    dataset: z.string().optional().describe('owner/name'),
    from: z.string().optional().describe('huggingface or ollama'),
  }),
  effect: ['makes'],
  asks: true,
  undo: 'Remove it from its shelf in Lab.',
  story: {
    doing: ({ model, dataset }) => `Pulling ${dataset || model || 'a model'}`,
    done: (_, { summary }) => summary || 'Pulling',
  },
  run: runAddModel,
})
