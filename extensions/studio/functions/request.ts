import { z } from 'zod'
import { byInput, defineFunction, legacy } from '#packages/contracts'
import { priceOf } from '../engine/making/send/price-of.ts'
import {
  askedAgain,
  makeAgain,
  readRequest,
  stopRequest,
} from '../engine/making/work/on-request.ts'

const DOING = { stop: 'Stopping a request', again: 'Making it again' }

export const fn = defineFunction({
  name: 'studio.request',
  tier: 'action',
  says: 'One request to a media model: how far it is; stop it; or make it again, with changes',
  input: z.object({
    request: z.string().min(1).describe('its id'),
    action: z.enum(['stop', 'again']).optional().describe('its status when absent'),
    prompt: z.string().optional().describe('again: and what follows, each in place of its own'),
    seconds: z.number().positive().optional(),
    quality: z.string().optional(),
    sound: z.boolean().optional(),
    count: z.number().int().min(1).optional(),
    by: byInput,
    model: legacy(z.string().optional()),
  }),
  // Making it again pays.
  effect: ['spends'],
  story: {
    doing: ({ action }) => (action ? DOING[action] : 'Reading a request'),
    done: (_, { summary }) => summary ?? 'Done',
  },
  estimate: ({ request, action, ...changes }) =>
    action === 'again' ? priceOf(askedAgain(request, changes)) : null,
  run({ request, action, ...changes }, ctx) {
    if (action === 'again') return makeAgain(request, changes, ctx)
    return action === 'stop' ? stopRequest(request) : readRequest(request)
  },
})
