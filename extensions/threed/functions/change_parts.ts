import { z } from 'zod'
import { defineFunction, present } from '#packages/contracts'
import { keepParts } from '../engine/changes/keep-parts.ts'

const SHARE = z.number().min(0).max(1).optional()

export const fn = defineFunction({
  name: 'threed.change_parts',
  tier: 'action',
  says: 'Change parts of a 3D model by hand, free: each part (by its index, from threed.read_model’s parts) its colour (#rrggbb), metal, rough, clearcoat and glow (0 to 1); kept as one new version',
  input: z.object({
    model: z.string().min(1).describe('The model’s id'),
    parts: z
      .array(
        z.object({
          index: z.number().int().min(0).describe('The part, from threed.read_model'),
          color: z
            .string()
            .regex(/^#[0-9a-f]{6}$/i)
            .optional(),
          metal: SHARE,
          rough: SHARE,
          clearcoat: SHARE,
          glow: SHARE,
        }),
      )
      .default([]),
    pictures: z
      .array(
        z.object({
          path: z.string().min(1),
          positions: z.string(),
          normals: z.string(),
          uvs: z.string(),
          on: z.string().optional(),
        }),
      )
      .optional()
      .describe(
        'Pictures placed on the surface, as the viewport lays them (the screen sends these)',
      ),
  }),
  effect: ['makes'],
  makes: 'file',
  estimate: () => 0,
  story: {
    doing: () => 'Keeping changes made by hand to a 3D model',
    done: (_, { summary }) => summary ?? 'Kept',
  },
  undo: 'Go back to the version before it.',
  async run({ pictures, ...changes }, ctx) {
    const readable = pictures?.map((picture) => ({
      ...picture,
      path: ctx.pathFor(picture.path, { reads: true }),
    }))
    const { model, version, line } = await keepParts(
      ctx,
      present({ ...changes, pictures: readable }),
    )
    return {
      summary: line,
      data: { model: model.id, version: version.n },
      open: `#/threed/${model.id}`,
    }
  },
})
