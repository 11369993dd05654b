import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { providerPress } from '../engine/accounts/provider-press.ts'

const DOING = {
  list: 'Reading your providers',
  turn_on: 'Turning on',
  refresh: 'Asking',
  remove: 'Removing',
}

export const fn = defineFunction({
  name: 'settings.provider',
  tier: 'action',
  says: 'Your model providers: list them with what they cost, turn one on, look at it again, or remove it',
  input: z.object({
    action: z.enum(['list', 'turn_on', 'refresh', 'remove']),
    provider: z.string().optional(),
  }),
  effect: ['reads', 'changes'],
  // Only before an account goes whose key would be lost.
  asks: true,
  story: {
    doing: ({ action, provider = '' }) =>
      action === 'list' ? DOING.list : `${DOING[action]} ${provider}`.trim(),
    done: (_, { summary }) => summary ?? 'Done',
  },
  run: providerPress,
})
