/*
 * Checks the library as a whole on a scratch home: its order, prices, names, replacements,
 * removals and its file. Each test connects providers with offers of its own and then asks the
 * library. Some set the Clock by hand, because age settles ties between runs, and it is put back
 * after each test. Tests that read the stored file wait a microtask first, so that the changes
 * before it are written.
 */
import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { Clock } from '#packages/store'
import { storage } from '../core/storage.ts'
import { LISTED, listed, offer, scratchHome } from '../fixtures/home.ts'

afterEach(() => Clock.use(null))

const SONNET = 'anthropic/claude-sonnet-5.5'
const price = (usd: number) => ({ usd, per: 'message' as const })

test('the library starts with what the product ships, and seeds each model once', () => {
  const home = scratchHome()
  const ids = home.library.all().map((model) => model.id)
  assert.equal(ids[0], SONNET)
  assert.ok(ids.indexOf('openai/gpt-6-luna') > ids.indexOf('qwen/qwen3-8b'), 'plans come last')
  assert.ok(ids.indexOf('google/veo-3.1-fast') < ids.indexOf('meshy/meshy-6'), 'by section')
  assert.ok(ids.indexOf('meshy/meshy-6') < ids.indexOf('~zizizeru/jev-latest'))
  assert.equal(home.library.has('moonshotai/kimi-k3'), false, 'not listed, no facts: no row')

  const sonnet = home.library.get(SONNET)
  assert.deepEqual(
    { gone: sonnet?.gone, could: sonnet?.could, price: sonnet?.price },
    { gone: true, could: ['openrouter'], price: { usd: 0.016, per: 'message', about: true } },
  )

  // A second library over the same store must not seed again what was taken out. clear() forgets
  // what was seeded, so both models return, in the first order.
  home.library.remove(SONNET)
  home.library.remove('openai/gpt-6-luna')
  const again = home.makeLibrary()
  assert.deepEqual([again.has(SONNET), again.has('openai/gpt-6-luna')], [false, false])
  again.clear()
  assert.deepEqual(
    again.all().map((model) => model.id),
    ids,
  )
})

test('a model’s runs go free, paid, plan; then the cheaper, then the older', () => {
  const home = scratchHome()
  // Each reading of the clock is one later, so the order of connecting below is the order of age.
  let at = 1000
  Clock.use({ now: () => at++ })
  home.connect('codex', [offer('sonnet', { same: SONNET })])
  home.connect('unpriced', [offer('x', { same: SONNET })], { provider: 'runware' })
  home.connect('second', [offer('x', { same: SONNET, price: price(0.02) })], {
    provider: 'runware',
  })
  home.connect('openrouter', [offer(SONNET, { price: price(0.02) })])
  home.connect('ollama', [offer('sonnet', { same: SONNET })])

  const model = home.library.get(SONNET)
  // Ollama is free and leads although it came last. The two at 0.02 go by age, so second stands
  // before openrouter. The one called unpriced is older than both but has no price to compare, and
  // codex, a plan, ends the list.
  assert.deepEqual(model?.providers, ['ollama', 'second', 'openrouter', 'unpriced', 'codex'])
  assert.deepEqual(
    { price: model?.price, tokens: model?.tokens },
    { price: { usd: 0, per: 'message' }, tokens: { in: 0, out: 0 } },
  )
  // The slice cuts off codex: a plan’s run counts among the providers but isn’t among the runs
  // handed out.
  assert.deepEqual(
    home.library.runs({ section: 'text' }).map((run) => run.id),
    model?.providers.slice(0, 4).map((id) => `@${id}/${SONNET}`),
  )
  assert.equal(home.library.run(`@codex/${SONNET}`), undefined, 'a plan’s run is never handed out')
  assert.equal(home.library.anyRunOf('Claude Sonnet 5.5')?.provider, 'Ollama')
  assert.equal(home.library.houseRun(SONNET)?.providerName, 'OpenRouter')
  assert.deepEqual(
    home.library.without('ollama', () => home.library.get(SONNET)?.providers[0]),
    'second',
  )
  // Codex does run the model, but others do too, so nothing depends on it alone.
  assert.equal(home.library.runBy('codex').only.length, 0)
})

test('a model that only a plan runs is there, at its reference price', () => {
  const home = scratchHome()
  home.connect('codex', [offer('gpt-6-luna', { same: 'openai/gpt-6-luna' })])
  const model = home.library.get('openai/gpt-6-luna')
  // A plan’s run has no price of its own, so the model shows the one it is listed at.
  assert.deepEqual({ gone: model?.gone, usd: model?.price?.usd }, { gone: false, usd: 0.016 })
  assert.equal(home.library.anyRunOf('openai/gpt-6-luna'), undefined)
})

test('a said name finds its model', () => {
  const home = scratchHome({
    models: [
      ...LISTED,
      listed('moonshotai/kimi-k3', { name: 'Moonshot: Kimi K3' }),
      listed('z-ai/glm-5.3', { name: 'Z.ai: GLM 5.3' }),
    ],
  })
  home.connect('ollama', [offer('qwen3:latest'), offer('my-own')])
  const own = home.library.add(home.providers.conns()[0] as never, offer('my-own'))
  const down = home.connect('lm-studio', [offer('kimi.gguf', { same: 'moonshotai/kimi-k3' })])
  // A model is still found by the name that a failed connection gives it, as lm-studio/kimi.gguf
  // shows below.
  down.conn.state = 'failed'

  // Spaces around an id, a run id of a connection that isn’t there, loose spelling and a
  // connection’s own name, with or without the @, must all lead to the row. 3d names a section and
  // no model, so it finds nothing.
  for (const [said, id] of [
    [` ${SONNET} `, SONNET],
    [`@anywhere/${SONNET}`, SONNET],
    ['claude sonnet-5.5', SONNET],
    ['Claude-Haiku 5.5', 'anthropic/claude-haiku-5.5'],
    ['ollama/qwen3:latest', 'qwen/qwen3-8b'],
    ['@ollama/qwen3:latest', 'qwen/qwen3-8b'],
    ['ollama/my-own', own.model.id],
    ['lm-studio/kimi.gguf', 'moonshotai/kimi-k3'],
    ['3d', undefined],
    ['…', undefined],
    ['', undefined],
  ] as const) {
    assert.equal(home.library.resolve(said)?.id, id, said)
  }
})

test('a job’s price follows its amount, and a video’s its quality and sound', () => {
  const home = scratchHome()
  const VEO = 'google/veo-3.1-fast'
  home.connect('openrouter', [
    offer(VEO, { section: 'video', price: { usd: 0.1, per: 'second' } }),
    offer(SONNET, { price: price(0.012_346) }),
  ])
  // Without an amount the model’s example counts: 100 messages at 0.012346 make 1.2346, kept to
  // four digits as 1.235. Five seconds of video cost 0.5 at the plain 0.1, 1 at the 0.2 for 1080p,
  // and 1.5 at the 0.3 with sound. No SKU fits 4K, so the plain price holds. Codex isn’t
  // connected, so its run has no price.
  for (const [id, job, usd] of [
    [SONNET, {}, 1.235],
    [`@openrouter/${SONNET}`, { n: 1 }, 0.01235],
    [`@codex/${SONNET}`, {}, undefined],
    [VEO, { n: 5 }, 0.5],
    [VEO, { n: 5, quality: '1080P' }, 1],
    [`@openrouter/${VEO}`, { n: 5, quality: '1080p', sound: true }, 1.5],
    [VEO, { n: 5, quality: '4K' }, 0.5],
  ] as const) {
    assert.equal(home.library.price(id, job)?.usd, usd, `${id} ${JSON.stringify(job)}`)
  }
})

test('another model is offered by use, then by price; a gone one says what would run it', () => {
  const home = scratchHome()
  const offers = [
    ['anthropic/claude-haiku-5.5', 0.004],
    ['openai/gpt-5.6-luna', 0.03],
    ['qwen/qwen3-8b', 0.000_1],
  ] as const
  home.connect(
    'openrouter',
    offers.map(([id, usd]) => offer(id, { price: price(usd) })),
  )
  // Nothing has been used yet, so price decides, against Sonnet’s 0.016. 0.03 is 1.9 times that
  // and 0.004 a quarter of it, so the first is nearer, although by plain difference 0.004 would
  // win (0.012 against 0.014).
  assert.equal(home.library.next(SONNET)?.id, 'openai/gpt-5.6-luna', 'the nearest ratio')
  home.ran('OpenRouter', 'qwen/qwen3-8b', 0)
  assert.equal(home.library.next(SONNET)?.id, 'qwen/qwen3-8b')
  // This use is recorded under a run id. If it weren’t added to the model’s row, qwen would stay
  // ahead with its own use.
  home.ran('OpenRouter', '@openrouter/openai/gpt-5.6-luna', 0, 0)
  assert.equal(home.library.next(SONNET)?.id, 'openai/gpt-5.6-luna', 'a run id counts for its row')
  assert.equal(home.library.cheapest()?.model, 'qwen/qwen3-8b')

  const fix = (id: string) => home.library.fix(home.library.get(id) as never)
  assert.equal(fix(SONNET), 'Add it from OpenRouter')
  assert.equal(fix('qwen/qwen3-8b'), undefined, 'it runs')
  // While OpenRouter was connected but didn’t offer Sonnet, the advice was to add it. With no
  // connection left that could run it, the advice is to connect one, and each candidate is named.
  home.disconnect('openrouter')
  assert.equal(fix(SONNET), 'Connect OpenRouter')
  assert.equal(fix('openai/gpt-6-luna'), 'Connect OpenRouter or Codex')
})

test('a pick that was taken out stays known and comes back; any other row goes', () => {
  const home = scratchHome()
  const { conn } = home.connect('ollama', [])
  // A row that is no pick is deleted, and no seed can make it again, so restore finds nothing.
  const { model } = home.library.add(conn, offer('mine'))
  assert.equal(home.library.remove(model.id)?.id, 'ollama/mine')
  assert.equal(home.library.restore(model.id), undefined)

  // A pick is only marked as removed. Taking it out twice gives nothing the second time, and
  // picks() goes on listing it with the mark.
  assert.equal(home.library.remove(SONNET)?.name, 'Claude Sonnet 5.5')
  assert.equal(home.library.remove(SONNET), undefined)
  assert.equal(home.library.picks()[0]?.removed, true)
  // Coming back counts as new: the row takes the time of the restore.
  Clock.use({ now: () => 5 })
  assert.equal(home.library.restore(SONNET)?.at, 5)
  assert.equal(home.library.picks()[0]?.removed, undefined)
})

test('a row that somebody mistyped is passed over, and stays in the file', async () => {
  const home = scratchHome()
  const { index, files } = home.store.open(storage)
  // The first row has an id that the library ships but broken facts, the second has no facts at
  // all. Neither may stop the other models from loading, and the seed must not take the place of
  // the first.
  index.models_library.put({ id: SONNET, facts: { name: 'Mine' } } as never)
  index.models_library.put({ id: 'x' } as never)
  const again = home.makeLibrary()
  assert.deepEqual([again.has(SONNET), again.has('anthropic/claude-haiku-5.5')], [false, true])
  assert.match(home.log[0] ?? '', /^models: passed over “anthropic\/claude-sonnet-5\.5” in library/)

  // A change makes the library write its file again, and the row that was passed over must still
  // be in it, as the person typed it.
  again.remove('anthropic/claude-haiku-5.5')
  await null
  const storedRows = files.own().readJson('library.json') as {
    id: string
    facts: { name: string }
  }[]
  assert.equal(storedRows.find(({ id }) => id === SONNET)?.facts.name, 'Mine')
})

test('what the library holds is one file, written once for many changes', async () => {
  const home = scratchHome()
  const { conn } = home.connect('openrouter', [offer(SONNET, { price: price(0.02) })])
  home.connect('codex', [offer('x', { same: 'openai/gpt-6-luna' })])
  home.library.add(conn, offer('acme/tall'))
  // Seeding, two connections and an added model all come before this wait, and the file read after
  // it holds them all.
  await null
  const file = home.store.open(storage).files.own().readJson('library.json') as { id: string }[]
  assert.equal(file.length, home.library.ids().length)
  assert.equal(file[0]?.id, SONNET)
  // An empty log means that no stored row was passed over on reading.
  home.makeLibrary()
  assert.deepEqual(home.log, [], 'it reads back whole')
})
