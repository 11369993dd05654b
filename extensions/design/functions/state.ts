import { z } from 'zod'
import { defineFunction, TessaryError } from '#packages/contracts'
import { stateOf } from '../engine/press/state-of.ts'

export const fn = defineFunction({
  name: 'design.state',
  tier: 'action',
  says: 'Mark a screen agreed, or back to review (agreed only when the person says so)',
  input: z.object({ screen: z.string().min(1), state: z.enum(['review', 'agreed']) }),
  effect: ['changes'],
  story: {
    doing: ({ state }) =>
      state === 'agreed' ? 'Marking a screen agreed' : 'Putting a screen back to review',
    done: (_, { summary }) => summary || 'Done',
  },
  run({ screen, state }, { caller: { origin, app, user } }) {
    if (state === 'agreed' && origin === 'app' && app === 'design') {
      throw new TessaryError('Only you mark a screen agreed.', { status: 403 })
    }
    return stateOf(screen, state, user ? 'you' : (app ?? origin))
  },
})
