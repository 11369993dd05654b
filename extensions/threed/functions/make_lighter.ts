import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { makeLighter } from '../engine/changes/make-lighter.ts'

const { computer } = platformWords()

export const fn = defineFunction({
  name: 'threed.make_lighter',
  tier: 'action',
  says: `Make a lighter version of a 3D model, free, on this ${computer}: target half, quarter or 50k triangles; textures kept; it lands as a new version`,
  input: z.object({
    model: z.string().min(1).describe('The model’s id'),
    target: z
      .enum(['half', 'quarter', '50k'])
      .default('half')
      .describe('half, quarter, or 50k (50,000 triangles)'),
  }),
  effect: ['makes'],
  makes: 'file',
  estimate: () => 0,
  story: {
    doing: () => `Making a 3D model lighter, on this ${computer}`,
    done: (_, { summary }) => summary ?? 'Lighter',
  },
  undo: 'Go back to the version before it.',
  async run(input, ctx) {
    const { model, version, line } = await makeLighter(ctx, input)
    const { n, triangles, bytes } = version
    return {
      summary: line,
      data: { model: model.id, version: n, triangles, bytes },
      open: `#/threed/${model.id}`,
    }
  },
})
