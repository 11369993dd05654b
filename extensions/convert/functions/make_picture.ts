import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { COMMON, filesInput, MADE_OUTPUT } from '../engine/calls/call-input.ts'
import { makeEach, storyOf } from '../engine/calls/make-each.ts'
import { makePicture } from '../engine/makers/picture.ts'
import { PICTURE_TO } from '../engine/ways/formats.ts'

const NAME = 'convert.make_picture'

export const fn = defineFunction({
  name: NAME,
  tier: 'action',
  says: `Make a picture, or several (each one), into another kind of picture (png, jpeg, webp, avif, tiff, gif, heic), at a size if asked; into the Library by default, or beside the original (into: beside); free, on this ${platformWords().computer}`,
  input: z.object({
    ...filesInput('The picture, by its path', 'Or several pictures: each becomes the kind asked'),
    to: z.enum(PICTURE_TO).describe('What it becomes'),
    size: z
      .number()
      .int()
      .min(16)
      .max(16384)
      .optional()
      .describe('Its long side in pixels at most (never made bigger)'),
    ...COMMON,
  }),
  output: MADE_OUTPUT,
  effect: ['makes'],
  makes: 'file',
  story: storyOf('a picture', 'pictures'),
  undo: 'Delete the new files; the originals are never changed.',
  run(call, ctx) {
    return makeEach(ctx, call, {
      fn: NAME,
      to: call.to,
      media: call.to !== 'ico' && call.to !== 'pdf',
      make: (making) => makePicture(making, call),
    })
  },
})
