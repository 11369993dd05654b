/*
 * Declares the search as a read-only function that works on any account. The input schema fills in
 * defaults, so `searchHub` gets a kind and a count even when the caller gives only words.
 */
import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/addresses.ts'
import { searchHub } from '../hub/search.ts'
import { SIZE_WORDS } from '../hub/sizes.ts'

export const fn = defineFunction({
  name: 'huggingface.search',
  tier: 'read',
  says: withAccount(
    'Find models or datasets on Hugging Face, most downloaded first; words match their names (one or two words work best); `size` keeps small, medium or large datasets',
    ACCOUNT,
  ),
  input: z.object({
    words: z.string().min(1),
    kind: z.enum(['model', 'dataset']).default('model'),
    size: z.enum(SIZE_WORDS).optional(),
    count: z.number().int().min(1).max(50).default(10),
  }),
  effect: ['reads'],
  account: 'any',
  story: {
    doing: ({ words, kind }) => `Looking for ${kind}s about “${words}” on Hugging Face`,
    // `summary` comes from what `searchHub` returned; an empty one falls back to a plain word.
    done: (_, { summary }) => summary || 'Looked',
  },
  run: searchHub,
})
