import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { COMMON, filesInput, MADE_OUTPUT } from '../engine/calls/call-input.ts'
import { makeEach, storyOf } from '../engine/calls/make-each.ts'
import { makeModel } from '../engine/makers/model.ts'
import { MODEL_TO } from '../engine/ways/formats.ts'

const NAME = 'convert.make_model'

export const fn = defineFunction({
  name: NAME,
  tier: 'action',
  says: `Make a 3D file (glb), or several (each one), into usdz (iPhone AR), obj or stl (3D printing); each beside its original; free, on this ${platformWords().computer}`,
  input: z.object({
    ...filesInput('The GLB, by its path', 'Or several GLBs: each becomes the kind asked'),
    to: z.enum(MODEL_TO).describe('What it becomes'),
    ...COMMON,
  }),
  output: MADE_OUTPUT,
  effect: ['makes'],
  makes: 'file',
  story: storyOf('a 3D file', '3D files'),
  undo: 'Delete the new files; the originals are never changed.',
  run(call, ctx) {
    return makeEach(ctx, call, {
      fn: NAME,
      to: call.to,
      media: false,
      make: (making) => makeModel(making, call),
    })
  },
})
