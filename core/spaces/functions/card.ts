import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { namedSpace, spaceWords } from '../engine/asked/named-space.ts'
import { spaceCard } from '../engine/asked/space-card.ts'
import { changed } from '../engine/bound.ts'
import { foundations } from '../engine/sources/foundations.ts'

export const fn = defineFunction({
  name: 'spaces.card',
  tier: 'read',
  says: 'A space’s card: a few plain lines on what it holds, distilled from its sources. With rebuild, written again now.',
  input: z.object({
    space: z.string().min(1).describe('its id or name'),
    rebuild: z.boolean().optional(),
  }),
  effect: ['reads', 'spends'],
  who: { app: '*', role: 'writer' },
  story: {
    doing: ({ space, rebuild }) =>
      `${rebuild ? 'Rebuilding' : 'Reading'} the card of ${spaceWords(space)}`,
    done: (_, { summary }) => summary ?? 'Read the card',
  },
  async run({ space: named, rebuild }, ctx) {
    const space = namedSpace(named)
    const card = await foundations().card(space.id, rebuild, ctx.run.id)
    if (rebuild) changed(space.id)
    const { lines = [], at = null } = card ?? {}
    const summary = card
      ? `${space.name}: ${count(lines.length, 'line')}`
      : `${space.name} has nothing to make a card from yet`
    return spaceCard(space, summary, { lines, at })
  },
})
