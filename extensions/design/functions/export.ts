import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { themeInput } from '../engine/asks/inputs.ts'
import { targetInput } from '../engine/folder/targets.ts'
import { exportScreens } from '../engine/sharing/export.ts'

export const fn = defineFunction({
  name: 'design.export',
  tier: 'action',
  says: 'Save a screen or a whole design as pictures (PNG, light or dark), PDF or static HTML files, in its folder in Your work',
  input: z.object({
    target: z.string().min(1).describe('a design or "<project>/<screen>"'),
    as: z.enum(['png', 'pdf', 'html']).default('png'),
    theme: themeInput,
    on: targetInput().optional(),
  }),
  effect: ['makes'],
  makes: 'file',
  story: {
    doing: ({ as }) => `Saving a design as ${as === 'html' ? 'HTML files' : as.toUpperCase()}`,
    done: (_, { summary }) => summary || 'Saved',
  },
  run: exportScreens,
})
