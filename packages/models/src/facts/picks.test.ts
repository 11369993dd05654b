import assert from 'node:assert/strict'
import { test } from 'node:test'
import { modelOf } from './model-of.ts'
import { ON_PLAN } from './on-plan.ts'
import { PICKS } from './picks.ts'
import { ROLE_DEFAULTS } from './role-defaults.ts'
import { runParts } from './run-id.ts'
import { SECTIONS } from './sections.ts'
import { SNAPSHOT } from './snapshot.ts'
import { in3d, listUsd, THREED_PICKS } from './threed.ts'

const listedModels = new Map(SNAPSHOT.models.map((model) => [model.id, model]))
const picks = new Map(PICKS.map((pick) => [pick.id, pick]))

test('every pick makes a row in a home that never was online, and a listed one has a price', () => {
  assert.equal(picks.size, PICKS.length)
  for (const pick of PICKS) {
    const model = listedModels.get(pick.id)
    if (model) assert.ok(modelOf(model, pick)?.price, pick.id)
    else assert.ok(pick.facts && pick.section && pick.name && pick.line && pick.best, pick.id)
  }
})

test('a new library has something of every section', () => {
  const sections = PICKS.map((pick) => {
    const model = listedModels.get(pick.id)
    return model ? modelOf(model, pick)?.section : pick.section
  })
  assert.deepEqual([...new Set(sections)], [...SECTIONS])
})

test('what the product starts on is among the picks', () => {
  for (const run of Object.values(ROLE_DEFAULTS))
    assert.ok(picks.has(runParts(run)?.model ?? ''), run)
  for (const { model, usd, about } of Object.values(THREED_PICKS)) {
    const { runware } = picks.get(model) ?? {}
    assert.deepEqual([runware?.usd, runware?.about ?? false], [usd, about], model)
  }
  assert.ok(PICKS.some((pick) => pick.defaultIn?.includes('studio')))
  assert.ok(PICKS.some((pick) => pick.also?.includes('svg')))
  assert.ok(!ON_PLAN.some((model) => picks.has(model.id)))
})

test('a 3D maker says its price', () => {
  const record = {
    id: 'acme/m1',
    name: 'M1',
    line: '',
    best: '',
    about: '',
    maker: ['acme', 'Acme'],
    logo: 'acme',
    takes: [],
    threed: { takes: 'A photo', pick: 'Now', open: '#/threed' },
  } as const
  const price = (runware?: { air: string; usd: number; about?: boolean }) =>
    in3d({ ...record, takes: [], runware }).facts?.threed?.price

  assert.equal(price({ air: 'm:1', usd: 0.06, about: true }), 'About $0.06, billed by time')
  assert.equal(price({ air: 'm:1', usd: 0.225 }), 'About $0.23')
  assert.equal(price({ air: 'm:1', usd: 0.8 }), '$0.80')
  assert.equal(price(), 'Free')
  assert.equal(listUsd(0.06), '$0.06')
})
