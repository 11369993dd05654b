import { z } from 'zod'
import { defineFunction, missing } from '#packages/contracts'
import { spaceCard } from '../engine/asked/space-card.ts'
import { restore } from '../engine/records/remove.ts'

export const fn = defineFunction({
  name: 'spaces.restore',
  tier: 'action',
  says: 'Bring back a space deleted on its own (Undo): its name, line, planet, what it held and its automations',
  input: z.object({ space: z.string().min(1).describe('the deleted space’s id') }),
  effect: ['changes'],
  story: {
    doing: () => 'Brought a space back',
    done: (_, { summary }) => summary ?? 'Brought a space back',
  },
  async run({ space: id }) {
    const space = await restore(id)
    if (!space) {
      throw missing(
        'That space can’t come back: it was deleted with what it held, or too long ago.',
      )
    }
    return spaceCard(space, `“${space.name}” is back`)
  },
})
