import { z } from 'zod'
import { defineFunction, present } from '#packages/contracts'
import { mustModel } from '../engine/models/records.ts'
import { detailOf } from '../engine/views/detail-of.ts'
import { filesOf } from '../engine/views/files-of.ts'
import { threedCard } from '../engine/views/threed-card.ts'

export const fn = defineFunction({
  name: 'threed.read_model',
  tier: 'read',
  says: 'Read one 3D model: what it was made from, its versions, renders and exports, what it cost, where its files are, and its last make as a card with its stages',
  input: z.object({
    model: z.string().min(1).describe('The model’s id (from threed.list_models)'),
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading a 3D model',
    done: (_, { summary }) => summary ?? 'Read',
  },
  run({ model: id }) {
    const model = mustModel(id)
    const detail = detailOf(model)
    return {
      summary: `“${detail.name}”: ${detail.line}`,
      data: present({ ...detail, card: threedCard(model), files: filesOf(model) }),
      open: `#/threed/${model.id}`,
    }
  },
})
