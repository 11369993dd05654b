import { z } from 'zod'
import { defineFunction, present } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { render } from '../engine/painter/render.ts'

export const fn = defineFunction({
  name: 'threed.make_render',
  tier: 'action',
  says: `Render a 3D model into the Library, free, on this ${platformWords().computer}: a still (PNG, 1024 or 2048 square, from a view) or a turntable clip (one turn, 6 s, MP4)`,
  input: z.object({
    model: z.string().min(1).describe('The model’s id'),
    kind: z.enum(['still', 'turn']).default('still').describe('A still, or one turn as a clip'),
    size: z.number().int().optional().describe('A still’s size: 1024 or 2048 (the default)'),
    view: z
      .enum(['three-quarter', 'front', 'side', 'top'])
      .optional()
      .describe('A still’s view; three-quarter by default'),
  }),
  effect: ['makes'],
  makes: 'image',
  story: {
    doing: ({ kind }) =>
      kind === 'turn' ? 'Rendering a 3D model turning' : 'Rendering a still of a 3D model',
    done: (_, { summary }) => summary ?? 'Rendered',
  },
  undo: 'Delete the render from the Library.',
  async run(input, ctx) {
    const { model, render: record, item, line } = await render(ctx, input)
    return present({
      summary: line,
      made: item && [item],
      data: { model: model.id, file: record.file, item: item?.id ?? null, kind: record.kind },
      open: `#/threed/${model.id}`,
    })
  },
})
