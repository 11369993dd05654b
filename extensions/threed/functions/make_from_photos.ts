import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { startCapture } from '../engine/capture/start-capture.ts'

export const fn = defineFunction({
  name: 'threed.make_from_photos',
  tier: 'action',
  says: 'Make a 3D model from many photos of one thing (20 to 200, from all the way around) or a slow video of it, on this Mac, free (Apple’s Object Capture); level rough, good (the default), best or finest; it lands in Your work › 3D as a GLB',
  input: z.object({
    photos: z
      .array(z.string())
      .max(200)
      .optional()
      .describe(
        'The photos, by their paths on this Mac: HEIC, JPEG or PNG, 20 to 200 of one thing',
      ),
    video: z
      .string()
      .optional()
      .describe(
        'Or a slow video going all the way around it (MOV or MP4), by its path: cut into frames first',
      ),
    level: z
      .enum(['rough', 'good', 'best', 'finest'])
      .optional()
      .describe('rough (quick), good (the default), best or finest (slowest, biggest)'),
    name: z.string().optional().describe('Its name; from the first photo’s name when left out'),
    model: z
      .string()
      .optional()
      .describe('A model made from many photos: make a new version of it'),
  }),
  effect: ['makes'],
  makes: 'file',
  estimate: () => 0,
  story: {
    doing: ({ video, photos }) =>
      video
        ? 'Making a 3D model from a video, on this Mac'
        : `Making a 3D model from ${photos ? count(photos.length, 'photo') : 'many photos'}, on this Mac`,
    done: (_, { summary }) => summary ?? '3D is making it on this Mac',
  },
  undo: 'Stop it; nothing of a new model is kept.',
  run: startCapture,
})
