import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { By } from '#packages/contracts'
import type { MakingPicks } from '../engine/types/making.ts'
import { whoList } from './who-list.ts'

const row = (id: string, more = {}) => ({
  id,
  name: id,
  maker: { id: '', name: '' },
  logo: '',
  line: '',
  efforts: [],
  price: '',
  group: 'picks',
  ...more,
})
const picks = {
  models: {
    groups: [],
    mostUsed: [],
    pick: { model: 'usual' },
    models: [
      row('usual'),
      row('haiku', { run: '@openrouter/haiku', effort: 'low' }),
      row('codex/large'),
      row('claude-code/opus', { off: 'Claude Code is signed out' }),
    ],
  },
} as unknown as MakingPicks

for (const [by, pick, why] of [
  [undefined, { model: 'usual' }, 'nobody did a turn yet'],
  [{ helper: 'codex', model: 'large' }, { model: 'codex/large' }, 'a helper goes on'],
  [{ helper: 'builtin', model: '@openrouter/haiku' }, { model: 'haiku', effort: 'low' }, 'a model'],
  [{ model: '@openrouter/haiku', effort: 'high' }, { model: 'haiku', effort: 'high' }, 'as told'],
  [{ helper: 'claude-code', model: 'opus' }, { model: 'usual' }, 'who can’t work now'],
] as [By | undefined, object, string][]) {
  test(`who makes the next turn: ${why}`, () => {
    assert.deepEqual(whoList(picks, by).pick, pick)
  })
}
