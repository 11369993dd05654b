import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { priceJob } from '../engine/library/price-job.ts'

export const fn = defineFunction({
  name: 'models.price',
  tier: 'read',
  says: 'What a job costs on a model before it runs; job.n is how many messages, images, seconds or songs, quality a video’s resolution such as 1080p',
  input: z.object({
    model: z.string().min(1),
    job: z.object({
      n: z.number().positive().optional(),
      quality: z.string().optional(),
      sound: z.boolean().optional(),
    }),
  }),
  effect: ['reads'],
  story: {
    doing: ({ model }) => `Pricing a job on ${model}`,
    done: (_, { summary }) => summary || 'Priced a job',
  },
  run: priceJob,
})
