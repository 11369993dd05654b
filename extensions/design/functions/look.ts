import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { themeInput } from '../engine/asks/inputs.ts'
import { targetInput } from '../engine/folder/targets.ts'
import { look } from '../engine/sharing/look.ts'

export const fn = defineFunction({
  name: 'design.look',
  tier: 'read',
  says: 'See a screen, or every screen of a design, as pictures, in light or dark, on one of its targets (on: phone-app; its first when not said)',
  input: z.object({
    target: z
      .string()
      .min(1)
      .describe('a design, "<project>/<screen>", or "<project>/<variation>"'),
    theme: themeInput,
    size: z.enum(['desktop', 'tablet', 'phone']).optional(),
    state: z.string().optional().describe('one of the screen’s states'),
    on: targetInput().optional(),
  }),
  effect: ['reads'],
  makes: 'image',
  story: {
    doing: ({ theme }) => `Looking at a design${theme === 'dark' ? ', in dark' : ''}`,
    done: (_, { summary }) => summary || 'Looked',
  },
  run: look,
})
