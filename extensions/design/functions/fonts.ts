import { z } from 'zod'
import { defineFunction, present } from '#packages/contracts'
import { fontsIn } from '../engine/press/fonts-in.ts'
import { filesInput, placedFiles } from '../engine/press/sent-files.ts'

export const fn = defineFunction({
  name: 'design.fonts',
  tier: 'tool',
  says: 'A design’s fonts: list them (and the ones shipped with Design), add your font files or a shipped family, search or get a Google Font (downloaded once into the design), take one out, or set a type role’s family',
  input: z.object({
    project: z.string().min(1),
    action: z.enum(['list', 'add', 'google', 'remove', 'role']).default('list'),
    family: z.string().optional(),
    q: z.string().optional(),
    role: z.string().optional(),
    files: filesInput.optional(),
  }),
  effect: ['reads', 'changes'],
  story: {
    doing({ action, family }) {
      if (action === 'google') {
        return family ? `Getting ${family} from Google Fonts` : 'Searching Google Fonts'
      }
      if (action === 'add') return 'Adding fonts'
      if (action === 'remove') return 'Taking a font out'
      return action === 'role' ? 'Changing the type' : 'Reading a design’s fonts'
    },
    done: (_, { summary }) => summary || 'Done',
  },
  run: ({ files, ...input }, ctx) => fontsIn(present({ ...input, files: placedFiles(files, ctx) })),
})
