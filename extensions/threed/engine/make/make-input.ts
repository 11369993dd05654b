import { z } from 'zod'
import { platformWords } from '#packages/os'

const { computer } = platformWords()

const SHARE = z.number().min(0).max(1)

/** What a make is asked for. */
export const MAKE_INPUT = z.object({
  words: z.string().optional().describe('What to make: one object, described'),
  photo: z.string().optional().describe(`A photo of one object, by its path on this ${computer}`),
  photos: z
    .array(z.string())
    .max(7)
    .optional()
    .describe(
      'More photos of the same object from other sides, by their paths: good (Tripo 3.1) takes up to four in all (front, left, back, right), best up to five (Rodin Gen-2) or exactly eight set views (Hunyuan 3D 3.1 Pro: front, left, right, back, top, bottom, left front, right front), quick the first only',
    ),
  pull: z
    .union([
      z.object({ point: z.tuple([SHARE, SHARE]) }),
      z.object({ box: z.tuple([SHARE, SHARE, SHARE, SHARE]) }),
    ])
    .optional()
    .describe(
      'Pull one thing out of a busy photo (SAM 3D Objects, about $0.01): a point on it, or a box around it, from 0 to 1 from the photo’s top left',
    ),
  tier: z.enum(['quick', 'good', 'best']).optional().describe('quick (the default), good or best'),
  picture: z
    .enum(['klein', 'pro'])
    .optional()
    .describe(
      'When a picture is drawn first: klein (FLUX.2 [klein] 4B, $0.0012) or pro (FLUX.2 [pro], about $0.03)',
    ),
  name: z.string().optional().describe('Its name; from the words when left out'),
  model: z.string().optional().describe('A model that exists: make a new version of it'),
})
