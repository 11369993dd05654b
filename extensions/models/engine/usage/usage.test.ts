import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { present } from '#packages/contracts'
import type { ConnectionView, Money, ProviderMonth } from '#packages/models'
import { monthFixtures } from '../month/fixtures.ts'
import { testModels } from '../test-models.ts'
import { paidLine } from './paid-line.ts'
import { usageOf } from './usage.ts'

const units = (left: number, of?: number): Money =>
  present({ kind: 'units', left, of, unit: 'credits', at: 5 })
const balance = (usd: number): Money => ({ kind: 'balance', usd, at: 5 })
const share = { rule: { kind: 'share', share: 0.5 } } as const

for (const [why, month, view, line] of [
  ['nothing may be spent', { limit: 0 }, {}, { bar: 1, level: 'at', left: 0, reads: 'unused' }],
  ['an empty account', {}, { money: balance(0) }, { bar: 1, level: 'at', left: 0 }],
  ['four fifths exactly', { total: 8, limit: 10 }, {}, { bar: 0.8, level: 'ok', reads: 'limit' }],
  ['a little more', { total: 8.01, limit: 10 }, {}, { bar: 0.801, level: 'near', left: 1.99 }],
  ['money counts first', { total: 5, limit: 9 }, { money: balance(15) }, { bar: 0.25, left: 15 }],
  ['units', {}, { money: units(30, 120) }, { bar: 0.75, left: null, reads: 'units' }],
  ['units of nobody knows how many', {}, { money: units(0) }, { bar: null, level: 'at' }],
  ['no limit at all', { total: 1 }, {}, { bar: null, level: 'ok', reads: 'open' }],
  ['a balance on its way', { total: 1, ...share }, {}, { reads: 'waiting' }],
  [
    'a failed check tells more than its money',
    {},
    { money: balance(3), state: 'failed' },
    { reads: 'failed', failed: 'Its last check was refused.' },
  ],
] as [string, Partial<ProviderMonth>, Partial<ConnectionView>, object][]) {
  test(`a paid provider’s month: ${why}`, () => {
    const none = { id: 'openai', name: 'OpenAI', total: 0, limit: null, left: null, of: null }
    const spendLine = paidLine({ ...none, rule: { kind: 'none' }, ...month }, {
      provider: 'openai',
      money: { kind: 'none' },
      ...view,
    } as ConnectionView)
    assert.partialDeepStrictEqual(spendLine, line)
  })
}

test('a file of made-up runs and providers stands in for the month', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'models-'))
  const file = join(folder, 'month.json')
  t.after(() => rmSync(folder, { recursive: true }))
  const { e, within } = await testModels(t)
  assert.equal(within(monthFixtures), undefined)
  process.env.MODELS_FIXTURES = file
  assert.equal(within(monthFixtures), undefined, 'no such file')
  writeFileSync(file, '{')
  assert.equal(within(monthFixtures), undefined, 'no JSON')

  const router = { id: 'openrouter', provider: 'openrouter', name: 'OpenRouter', kind: 'key' }
  const half = { kind: 'share', share: 0.5 }
  const fixture = {
    runs: [
      { app: 'design', provider: 'OpenRouter', cost: 0.5, n: 3 },
      { app: 'chat', provider: 'OpenRouter', cost: 2.5 },
      { app: 'design', provider: 'Codex', plan: true, n: 4 },
      { app: 'code', provider: 'Codex', plan: true },
      { app: 'chat', provider: 'Ollama' },
    ],
    providers: [
      { ...router, state: 'connected', rule: half, of: 20 },
      { ...router, id: 'openai', name: 'OpenAI', state: 'connected', rule: half },
      { id: 'codex', provider: 'codex', name: 'Codex', kind: 'plan', state: 'failed' },
      { id: 'claude-code', provider: 'claude-code', name: 'Claude', kind: 'plan', state: 'failed' },
      { id: 'ollama', provider: 'ollama', name: 'Ollama', kind: 'mac', state: 'connected' },
    ],
  }
  writeFileSync(file, JSON.stringify(fixture))
  const reads = within(monthFixtures)
  assert.ok(reads)
  const { paid, ...page } = usageOf(reads)
  const record = (id: string, name: string) => ({ id, provider: id, name, logo: id })
  assert.deepEqual(page, {
    since: e.models.ledger.monthStart(),
    runs: 10,
    plan: {
      runs: 5,
      design: 4,
      code: 1,
      helpers: [{ ...record('codex', 'Codex'), runs: 5, design: 4, code: 1 }],
    },
    mac: { runs: 1, providers: [{ ...record('ollama', 'Ollama'), runs: 1 }] },
    spenders: [
      { app: 'chat', usd: 2.5, share: 0.625 },
      { app: 'design', usd: 1.5, share: 0.375 },
    ],
  })
  const { providers, ...sums } = paid
  assert.deepEqual(sums, { total: 4, left: 6, limit: 10 })
  assert.deepEqual(
    providers.map(({ id, usd, limit, left }) => ({ id, usd, limit, left })),
    [
      { id: 'openrouter', usd: 4, limit: 10, left: 6 },
      { id: 'openai', usd: 0, limit: null, left: null },
    ],
  )
})
