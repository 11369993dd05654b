import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { SECTIONS } from '#packages/models'
import { findPicks, restorePick } from '../engine/library/picks.ts'

export const fn = defineFunction({
  name: 'models.pick',
  tier: 'action',
  says: 'Our picks, by words or section, and who runs each; with restore, puts the one named in model back in your library',
  input: z.object({
    restore: z.boolean().optional(),
    model: z.string().optional(),
    words: z.string().optional(),
    section: z.enum(SECTIONS).optional(),
  }),
  effect: ['changes'],
  story: {
    doing: ({ restore, model = 'a model' }) =>
      restore ? `Putting ${model} back in your library` : 'Reading our picks',
    done: ({ restore }, { summary }) => (restore && summary) || 'Read our picks',
  },
  undo: 'models.remove with the same model',
  run: ({ restore, model, ...asked }) => (restore ? restorePick(model) : findPicks(asked)),
})
