import { z } from 'zod'
import { count, defineFunction, missing } from '#packages/contracts'
import { spaceCard } from '../engine/asked/space-card.ts'
import { claim } from '../engine/records/claims.ts'
import { make } from '../engine/records/spaces.ts'
import { dismiss, suggested } from '../engine/records/suggestion.ts'

export const fn = defineFunction({
  name: 'spaces.suggestion',
  tier: 'action',
  says: 'Make the space Spaces suggests (a name that keeps coming up across your apps), or let it go',
  input: z.object({ action: z.enum(['make', 'dismiss']) }),
  effect: ['changes'],
  story: {
    doing: ({ action }) =>
      action === 'make' ? 'Made the suggested space' : 'Let the suggested space go',
    done: (_, { summary }) => summary ?? 'Done',
  },
  run({ action }, ctx) {
    const suggestion = suggested()
    if (!suggestion) throw missing('There’s no suggestion now.')
    const { name, ids } = suggestion
    if (action === 'dismiss') {
      dismiss(name)
      return { summary: `Won’t suggest “${name}” again` }
    }
    const space = make(name)
    const { things } = claim(space.id, ids, ctx.run.id)
    return spaceCard(space, `Made “${name}” with ${count(things.length, 'thing')}`)
  },
})
