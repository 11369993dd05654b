import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { keepResults } from '../engine/making/work/keep-results.ts'

export const fn = defineFunction({
  name: 'studio.keep',
  tier: 'action',
  says: 'Keep what models made: as items of the Library, or on a shelf of the Stash',
  input: z.object({
    results: z.array(z.string().min(1)).min(1).max(100).describe('their ids'),
    to: z.enum(['library', 'stash']).default('library'),
    shelf: z.string().optional().describe('of the Stash'),
  }),
  effect: ['makes'],
  story: {
    doing: ({ results }) => `Keeping ${count(results.length, 'result')}`,
    done: (_, { summary }) => summary ?? 'Kept',
  },
  undo: 'Move them to the Trash in the Library.',
  run: ({ results, ...place }, ctx) => keepResults(results, place, ctx),
})
