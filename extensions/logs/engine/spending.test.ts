import assert from 'node:assert/strict'
import { test } from 'node:test'
import { dayStart } from './days.ts'
import type { SpendingTotals, SpendingWeek } from './spending.ts'
import { HOUR, NOON, testLogs } from './test-logs.ts'

const DAY = 24 * HOUR
const model = (name: string, logo?: string) => ({ id: name, name, logo })

test('the week by day and model, its dearest runs, and the month', async (t) => {
  const { ask, run } = await testLogs(t)
  const parent = run({ cost: 0.1, model: 'Local', app: 'chat' })
  run({ cost: 0.4, parent, model: model('Opus', 'old'), plan: true, started: NOON - 1 })
  run({ cost: 0.05, model: model('Opus', 'new') })
  run({ cost: 99, started: NOON + 300 * DAY })
  run({ cost: 0, model: model('Haiku'), plan: true, started: NOON - 6 * DAY })
  for (const cost of [0.01, 0.02, 0.03]) run({ cost, started: NOON - 5 * DAY })
  run({ cost: 7, started: NOON - 7 * DAY })
  run({ cost: 50, started: NOON - 11 * DAY })

  const { body } = await ask<SpendingWeek>('GET /logs/spending')
  const { days, models, top, month } = body
  assert.deepEqual(days[0], { day: dayStart(NOON, 6), apps: {} })
  assert.deepEqual(days[1]?.apps, { lab: 0.06 })
  assert.deepEqual(
    [days.length, days[6]],
    [7, { day: dayStart(NOON), apps: { lab: 0.45, chat: 0.1 } }],
  )
  assert.deepEqual(models, [
    { name: 'Opus', logo: 'new', apps: ['lab'], runs: 2, usd: 0.45, plan: false },
    { name: 'Local', apps: ['chat'], runs: 1, usd: 0.1, plan: false },
    { name: 'Haiku', apps: ['lab'], runs: 1, usd: 0, plan: true },
  ])
  const dearest = top.map(({ cost, own }) => ('usd' in cost ? [cost.usd, own] : []))
  assert.deepEqual(dearest, [
    [0.4, undefined],
    [0.5, 0.1],
    [0.05, undefined],
    [0.03, undefined],
    [0.02, undefined],
  ])
  assert.equal(month.spent, 7.61)
})

test('totals, and the words against the limit', async (t) => {
  const { call, e, run } = await testLogs(t)
  run({ cost: 1.2, model: model('Opus') })
  run({ cost: 0.3, app: 'chat', started: NOON - DAY })
  run({ app: 'chat' })
  run({ cost: 4, app: 'inbox', started: NOON - 29 * DAY })
  const totals = async (input: object) => {
    const { summary, data } = await call('logs.spending', input)
    const { rows } = data as SpendingTotals
    return [summary, rows.map(({ key, usd, runs }) => `${key} ${usd} ${runs}`).join()]
  }

  e.models.ledger.setLimit('openrouter', 20)
  assert.deepEqual(await totals({}), [
    '$1.50 in 7 days. This month: $1.50 of $20.00.',
    'lab 1.2 1,chat 0.3 2',
  ])
  e.models.ledger.setLimit('openrouter', { kind: 'none' })
  assert.deepEqual(await totals({ period: 'today', by: 'model' }), [
    '$1.20 today. This month: $1.50.',
    'Opus 1.2 1,none 0 1',
  ])
  e.models.ledger.balanceFrom(async () => undefined)
  e.models.ledger.setLimit('openrouter', { kind: 'share', share: 0.5 })
  assert.deepEqual(await totals({ period: '30 days', by: 'day' }), [
    '$5.50 in 30 days. This month: $1.50, your monthly spending not known until OpenRouter is connected.',
    '2026-02-10 4 1,2026-03-10 0.3 1,2026-03-11 1.2 2',
  ])
})
