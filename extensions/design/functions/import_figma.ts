import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { importFigma } from '../engine/sharing/import-figma.ts'

export const fn = defineFunction({
  name: 'design.import_figma',
  tier: 'tool',
  says: 'Bring a Figma file into a design as reference frames: every frame on every page (or the frames named), with the file’s comments on them. No model is used; the Figma file is never changed',
  input: z.object({
    link: z.string().min(1).describe('the Figma file’s link'),
    frames: z.array(z.string()).optional().describe('ids or names; every frame when none'),
    project: z.string().optional().describe('a design to bring it into; a new one when not said'),
    again: z.boolean().optional().describe('bring in the rest of a file brought in before'),
  }),
  effect: ['reads', 'changes'],
  neighbours: ['figma.file', 'figma.frames', 'figma.comments'],
  story: {
    doing: ({ again }) =>
      again ? 'Bringing in the rest of a Figma file' : 'Bringing in a Figma file',
    done: (_, { summary }) => summary || 'Brought in',
  },
  run: importFigma,
})
