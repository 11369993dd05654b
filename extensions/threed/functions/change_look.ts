import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { priceOfLook } from '../engine/changes/price-of-look.ts'
import { startLook } from '../engine/changes/start-look.ts'

export const fn = defineFunction({
  name: 'threed.change_look',
  tier: 'action',
  says: 'Give a 3D model a new look from a photo through Runware (TRELLIS.2 is given its shape and the photo and paints it again), about $0.04, about three minutes; it lands as a new version',
  input: z.object({
    model: z.string().min(1).describe('The model’s id'),
    photo: z
      .string()
      .min(1)
      .describe(
        `A photo of the look wanted (PNG, JPEG or WebP), by its path on this ${platformWords().computer}`,
      ),
  }),
  effect: ['makes', 'spends'],
  makes: 'file',
  estimate: async (input) => (await priceOfLook(input)).total,
  story: {
    doing: () => 'Painting a 3D model again from a photo',
    done: (_, { summary }) => summary ?? '3D is painting it again',
  },
  undo: 'Go back to the version before it.',
  run: startLook,
})
