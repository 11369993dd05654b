import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Ask } from '#packages/contracts'
import type { Identity, Signals } from '#packages/engine'
import { railOrder } from './rail-order.ts'
import { railState } from './rail-state.ts'

const extension = (id: string, rail: Identity['rail'], group = 'Make'): Identity => ({
  id,
  rail,
  group,
  name: id,
  logo: '',
  what: '',
})

test('the rail: what is fixed, the pinned in their order, where one is, what manages at the foot', () => {
  const order = railOrder(
    [
      extension('tessary', 'fixed', 'Talk'),
      extension('chat', 'fixed', 'Talk'),
      extension('inbox', 'fixed', 'Talk'),
      extension('convert', 'fixed'),
      extension('design', 'pinnable'),
      extension('code', 'pinnable'),
      extension('lab', 'pinnable'),
      extension('models', 'fixed', 'Manage'),
      extension('connect', 'hidden'),
    ],
    ['code', 'gone', 'connect', 'design', 'code'],
    'lab',
  )
  const ids = Object.entries(order).map(([where, list]) => [
    where,
    list.map((one: Identity) => one.id),
  ])
  assert.deepEqual(Object.fromEntries(ids), {
    top: ['chat', 'inbox', 'tessary', 'convert', 'code', 'design', 'lab'],
    foot: ['models'],
  })
})

const signals: Signals = {
  working: ['code', 'lab', 'chat'],
  amber: ['chat', 'inbox', 'design'],
  rose: ['logs', 'chat'],
  for: { lab: 'Ann' },
  busy: { code: 2 },
}
const asks = [{ app: 'chat' }, { app: 'slack' }] as Ask[]

for (const [id, tone, words] of [
  ['chat', 'warn', '1 waits for you'],
  ['inbox', 'warn', '2 wait for you'],
  ['design', 'warn', 'something waits for you'],
  ['logs', 'bad', 'something failed'],
  ['code', 'ink', '2 at work'],
  ['lab', 'ink', 'at work for Ann'],
  ['spaces', undefined, undefined],
] as const) {
  test(`the rail’s dot of ${id}: ${words ?? 'none'}`, () => {
    const state = railState(id, signals, asks)
    assert.deepEqual({ tone: state?.tone, words: state?.words }, { tone, words })
  })
}
