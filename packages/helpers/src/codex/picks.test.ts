import assert from 'node:assert/strict'
import { test } from 'node:test'
import { EVERYTHING } from '../shared/learned.ts'
import type { HelperOptions, HelperTakes } from '../types.ts'
import { picksWith } from './picks.ts'

const LISTED: Partial<HelperTakes> = {
  known: true,
  all: true,
  efforts: ['low', 'high'],
  models: [
    { cli: 'gpt-7', name: 'GPT-7', efforts: ['low'], effort: 'low' },
    { cli: 'gpt-6-sol', efforts: ['low', 'high'], effort: 'high' },
  ],
}

for (const [what, options, takes, sent, note] of [
  ['the table’s usual level', { model: 'gpt-6-sol' }, {}, 'medium'],
  ['the usual level that Codex lists', { model: 'gpt-6-sol' }, LISTED, 'high'],
  ['the one asked for', { model: 'gpt-6-sol', effort: 'ultra' }, {}, 'ultra'],
  [
    'one that the table’s model lacks',
    { model: 'gpt-6-luna', effort: 'ultra' },
    {},
    'medium',
    'GPT-6-Luna doesn’t take Ultra',
  ],
  [
    'one that this Codex lacks',
    { model: 'gpt-7', effort: 'xhigh' },
    LISTED,
    'low',
    'This Codex doesn’t take Xhigh',
  ],
  [
    'one that a listed model lacks',
    { model: 'gpt-7', effort: 'high' },
    LISTED,
    'low',
    'GPT-7 doesn’t take High',
  ],
  ['any, for a model of its own', { model: 'my-model', effort: 'max' }, {}, 'max'],
  [
    'none, where none is taken',
    { model: 'gpt-6-sol', effort: 'max' },
    { effort: false },
    undefined,
  ],
] as [string, Partial<HelperOptions>, Partial<HelperTakes>, string | undefined, string?][]) {
  test(`the effort of a turn: ${what}`, () => {
    const picks = picksWith({ folder: '/work', ...options }, { ...EVERYTHING, ...takes })
    assert.deepEqual(
      { sent: picks.turn.effort, notes: picks.notes },
      { sent, notes: note ? [`${note} effort, so it thinks as it usually does.`] : [] },
    )
  })
}

for (const [mode, roots] of [
  ['edit', ['/a', '/b']],
  ['plan', undefined],
] as const) {
  test(`more folders ${roots ? 'can be written to' : 'change nothing'} in ${mode}`, () => {
    const { turn } = picksWith({ folder: '/work', mode, dirs: ['/a', '', '/b'] })
    assert.deepEqual(turn.sandboxPolicy.writableRoots, roots)
  })
}

test('a folder that holds what other code wrote is never trusted', () => {
  const { thread } = picksWith({ folder: '/work', neverTrusted: true })
  assert.deepEqual(thread.config, { projects: { '/work': { trust_level: 'untrusted' } } })
})

test('a turn that stays off the internet doesn’t search it', () => {
  const { args } = picksWith({ folder: '/work', offline: true })
  assert.deepEqual(args, ['app-server', '-c', 'web_search="disabled"'])
})
