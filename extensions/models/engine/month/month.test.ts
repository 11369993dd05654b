import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testModels } from '../test-models.ts'
import { monthOf } from './month.ts'

const HAIKU = 'anthropic/claude-haiku-5.5'

test('a model’s month, by whatever name its runs call it', async (t) => {
  const { e, ran, within } = await testModels(t, { states: { 'claude-code': 'ready' } })
  const month = e.models.ledger.monthStart()
  const { name = '' } = e.models.library.get(HAIKU) ?? {}
  const model = (id: string) => ({ id, name: 'Shown' })
  ran({ app: 'code', provider: 'OpenRouter', model: model(HAIKU), cost: 0.5 })
  ran({ provider: 'OpenRouter', model: model(`@openrouter/${HAIKU}`), cost: 0.25 })
  ran({ provider: 'OpenRouter', model: name, ended: month + 40_000 })
  // A day pays for what it was charged, so one that began earlier would count on both.
  const today = e.store.now()
  const working = { state: 'working', ended: undefined, started: today } as const
  const { id } = ran({ provider: 'OpenRouter', model: model(HAIKU), cost: 1, ...working })
  e.runs.cost(id, 0.125, 'OpenAI')
  const plan = { provider: 'Claude Code', plan: true }
  ran({ ...plan, model: model('claude-code/opus') })
  ran({ ...plan, model: model('gone/opus') })
  ran({ model: { id: 'apple:object-capture', name: 'Object Capture' }, provider: 'This Mac' })
  ran({ cost: 2 })
  ran({ started: month - 1, model: model(HAIKU) })

  const use = within(monthOf)
  assert.deepEqual({ runs: use.runs, total: use.total }, { runs: 8, total: 3.875 })
  assert.deepEqual(use.byModel.get(HAIKU), {
    runs: 4,
    usd: 1.875,
    plan: 0,
    apps: [
      { app: 'design', runs: 3 },
      { app: 'code', runs: 1 },
    ],
    secs: 20,
    last: today,
  })
  assert.deepEqual(use.byModelAt.get(`${HAIKU}|OpenRouter`), { runs: 4, usd: 1.75 })
  assert.deepEqual(use.plans, [{ app: 'design', provider: 'Claude Code', runs: 2 }])
  for (const row of ['anthropic/claude-opus-5.5', 'gone/opus', 'apple/object-capture']) {
    assert.equal(use.byModel.get(row)?.runs, 1, row)
  }
})
