import { z } from 'zod'
import { byInput, defineFunction, present } from '#packages/contracts'
import { assetShape } from '../engine/edits/make-asset.ts'
import { assetsIn } from '../engine/press/assets-in.ts'
import { filesInput, placedFiles } from '../engine/press/sent-files.ts'
import { studioPrice } from '../engine/press/studio-price.ts'

export const fn = defineFunction({
  name: 'design.assets',
  tier: 'tool',
  says: 'A design’s assets (pictures, video, SVG art): list them, add files or a Library item, make one with Studio from words (priced first), describe one, or take one out',
  input: z.object({
    project: z.string().min(1),
    action: z.enum(['list', 'add', 'make', 'describe', 'remove']).default('list'),
    files: filesInput.optional(),
    item: z.string().optional().describe('a Library item'),
    prompt: z.string().optional(),
    shape: z.enum(['square', 'portrait', 'tall', 'wide', 'story']).optional(),
    file: z.string().optional(),
    name: z.string().optional(),
    about: z.string().optional(),
    by: byInput,
  }),
  effect: ['reads', 'changes', 'spends'],
  neighbours: ['studio.image'],
  estimate: ({ action, prompt = '', shape, by }) =>
    action === 'make' ? studioPrice(prompt, present({ shape: assetShape(prompt, shape), by })) : 0,
  story: {
    doing({ action }) {
      if (action === 'make') return 'Studio is making an asset'
      if (action === 'add') return 'Adding assets'
      if (action === 'remove') return 'Taking an asset out'
      return action === 'describe' ? 'Describing an asset' : 'Reading a design’s assets'
    },
    done: (_, { summary }) => summary || 'Done',
  },
  run: ({ files, ...input }, ctx) =>
    assetsIn(present({ ...input, files: placedFiles(files, ctx) }), ctx),
})
