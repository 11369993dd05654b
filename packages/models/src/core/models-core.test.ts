import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { events } from '#packages/events'
import { runs } from '#packages/runs'
import { openStore } from '#packages/store'
import { noApple } from '../apple/bridge.ts'
import type { Listing } from '../facts/types.ts'
import { noOllama } from '../local/ollama.ts'
import { keyStore } from './keys.ts'
import { memoryKeychain } from './memory-keychain.ts'
import { modelsCore } from './models-core.ts'
import { providerContext } from './provider-context.ts'
import type { ModelsCoreDeps } from './types.ts'

/** The models of an engine in memory that reaches nothing outside. */
function scratch(t: TestContext, more: Partial<ModelsCoreDeps> = {}) {
  const store = openStore({ home: '/scratch', memory: true })
  const all = runs(store, events())
  const log: string[] = []
  const models = modelsCore({
    store,
    runs: all.sums,
    fetch: async () => {
      throw new TypeError('offline')
    },
    sleep: async () => {},
    keychain: memoryKeychain({ 'provider.openrouter': 'sk-or-1' }),
    env: {},
    mac: false,
    log: (line) => log.push(line),
    ...more,
  })
  t.after(models.stop)
  return { store, runs: all, models, log }
}

test('a kept key becomes a connection with models, workers and a limit', async (t) => {
  const { models, runs } = scratch(t)
  await models.ready({ makes: 'text' })
  assert.deepEqual(
    models.providers.conns().map(({ id, state }) => [id, state]),
    [['openrouter', 'connected']],
  )
  const worker = models.who.must('chat', 'quick')
  assert.equal(worker.providerId, 'openrouter')
  assert.equal(models.library.run(worker.id)?.providerName, 'OpenRouter')

  models.ledger.setLimit('openrouter', 10)
  const work = { app: 'chat', function: 'chat.answer', origin: 'chat', what: 'Answering' } as const
  runs.start({ ...work, provider: 'OpenRouter', cost: 10 })
  assert.equal(models.ledger.canSpend(0, 'OpenRouter'), false)
  assert.equal(
    models.who.refusal(0.01, undefined, 'openrouter')?.line,
    'Your monthly spending on OpenRouter of $10.00 (the number you set) is used up: $10.00 is spent.',
  )
})

test('a first look that fails is logged and holds nobody up', async (t) => {
  const { store, models, log } = scratch(t)
  store.close()
  await models.ready()
  assert.match(log.join(), /^models: the first look failed: ./)
})

test('an engine that ends during the first look leaves no word of it', async (t) => {
  const { store, models, log } = scratch(t)
  models.stop()
  store.close()
  await models.ready()
  assert.deepEqual(log, [])
})

test('providers look at this computer only where they may', () => {
  const keys = keyStore({ keychain: memoryKeychain({ 'provider.x': 'kept' }), env: {} })
  const core = { keys, listing: {} as Listing, local: noOllama, apple: noApple }
  const fixed = {
    fetch,
    now: () => 5,
    sleep: async () => {},
    cache: '/cache',
    probe: { now: () => 6, cache: '/other', exists: () => true },
  }
  const here = providerContext(core, { ...fixed, mac: true, probe: {} })
  const away = providerContext(core, { ...fixed, mac: false, probe: {} })
  const folder = import.meta.dirname
  assert.deepEqual([here.exists(folder), away.exists(folder)], [true, false])
  assert.deepEqual([typeof here.which(['node', 'sh']), away.which(['sh'])], ['string', undefined])
  assert.ok(away.list(folder).includes('keys.ts'))
  assert.deepEqual(away.list('/no/such/folder'), [])

  const probed = providerContext(core, { ...fixed, mac: false })
  assert.deepEqual([probed.exists(''), probed.now(), probed.cache], [true, 5, '/cache'])
  core.local = { ...noOllama, base: 'later' }
  assert.equal(probed.local.base, 'later')
})
