import { z } from 'zod'
import { defineFunction, legacy } from '#packages/contracts'
import { findNames } from '../engine/who/find-names.ts'

export const fn = defineFunction({
  name: 'models.find',
  tier: 'read',
  says: 'The names that by may give, the cheapest kind first; kind is what it makes (text, image, video, 3d, sound, decision) or how it is paid (subscription, free, paid)',
  input: z.object({
    words: z.string().optional(),
    kind: z.string().optional(),
    need: legacy(z.string().optional()),
  }),
  effect: ['reads'],
  story: {
    doing: ({ words }) => (words ? `Looking for a model: ${words}` : 'Looking for a model'),
    done: () => 'Looked for a model',
  },
  run: ({ words, need, kind = need }) => findNames({ words, kind }),
})
