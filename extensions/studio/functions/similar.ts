import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { similar } from '../engine/actions/similar.ts'
import { lineOf } from '../engine/library/item-line.ts'
import { itemOf } from '../engine/library/item-of.ts'

export const fn = defineFunction({
  name: 'studio.similar',
  tier: 'read',
  says: 'Photos or videos of the Library that look like one of them, the nearest first',
  input: z.object({ item: z.string().min(1).describe('its id') }),
  output: z.array(
    z.object({
      item: z.string(),
      distance: z.number().describe('from 0 for the same to 1'),
      line: z.string(),
    }),
  ),
  effect: ['reads'],
  story: {
    doing: () => 'Looking for what looks alike',
    done: (_, { summary }) => summary ?? 'Looked for what looks alike',
  },
  run({ item }) {
    const { ready, results } = similar(item)
    // A sound never gets a fingerprint.
    if (!ready && !itemOf(item).hashed)
      return { summary: 'It hasn’t been read in yet. Ask again in a moment.', data: [] }
    return {
      summary: results.length ? `${results.length} look like it` : 'Nothing looks like it',
      data: results.map(({ id, d }) => ({
        item: id,
        distance: Math.round(d * 100) / 100,
        line: lineOf(itemOf(id)),
      })),
    }
  },
})
