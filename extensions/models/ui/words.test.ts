import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { UnitPrice } from '#packages/models'
import type { Badge } from '../engine/types.ts'
import { jobPrice } from './words.ts'

const none = { tier: 'paid', badges: [], price: null } as const
const price = (usd: number, per: UnitPrice['per'], more = {}): UnitPrice => ({ usd, per, ...more })
const plan = { kind: 'plan' } as Badge

for (const [card, amount, job] of [
  [
    { price: price(0.00533, 'message', { about: true }), example: 100 },
    'about $0.53',
    '100 messages',
  ],
  [{ price: price(0.1, 'second', { from: true }), example: 8 }, 'from $0.80', '8 seconds of video'],
  [{ price: price(0.36, 'hour'), example: 0.5 }, '$0.18', '30 minutes of sound'],
  [{ price: price(0.1, 'letters'), example: 3 }, '$0.30', '3,000 letters read out'],
  [{ price: price(0, 'message'), tier: 'free', example: 100 }, 'Free', undefined],
  [
    { price: price(0.02, 'message'), tier: null, badges: [plan], example: 1 },
    'On your plan',
    undefined,
  ],
  [
    { threed: { price: 'About $0.06, billed by time' }, example: 1 },
    'About $0.06',
    'billed by time',
  ],
  [{ threed: { price: '$0.80' }, example: 1 }, '$0.80', 'a 3D model'],
  [{ example: 1 }, 'Price unknown', undefined],
  [{ example: 1, gone: { could: [] } }, '', undefined],
] as const) {
  test(`a sample job: ${amount} for ${job ?? 'any'}`, () => {
    const { amount: shown, job: of } = jobPrice({ ...none, ...card } as never)
    assert.deepEqual({ shown, of }, { shown: amount, of: job })
  })
}
