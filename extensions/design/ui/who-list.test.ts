import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { WhoChoices } from '../engine/types/who.ts'
import { whoList, whoOf } from './who-list.ts'

test('who draws is offered with its price, and is the same when it comes back', () => {
  const row = { name: 'Opus', tier: 'paid' as const, price: '$0.20 a screen', pill: 'Opus' }
  const choices: WhoChoices = {
    default: null,
    groups: [
      {
        id: 'plan',
        label: 'On your plan',
        rows: [{ ...row, by: 'claude-code', model: 'opus', provider: 'Claude Code' }],
        helpers: [
          { id: 'claude-code', name: 'Claude Code', account: '', state: 'ready', line: '' },
          { id: 'codex', name: 'Codex', account: '', state: 'signed_out', line: 'Sign in first' },
        ],
      },
    ],
  }
  const pick = { drawnBy: 'claude-code' as const, model: 'opus' }
  const list = whoList(choices, pick)
  assert.deepEqual(
    list.models.map(({ name, price, off }) => ({ name, price, off })),
    [
      { name: 'Opus', price: '$0.20 a screen', off: undefined },
      { name: 'Codex', price: '', off: 'Sign in first' },
    ],
  )
  assert.equal(list.pick.model, list.models[0]?.id)
  assert.deepEqual(whoOf(list.pick), pick)
  assert.deepEqual(whoOf({ model: 'builtin @box/a model' }), {
    drawnBy: 'builtin',
    model: '@box/a model',
  })
  assert.equal(whoOf({ model: '' }), undefined)
})
