/*
 * Checks how offers turn into runs on the library’s rows, and what remains when an offer or a
 * whole connection goes. Each test hands a connection some offers, by connecting, lighting or
 * adding, and then reads the runs, the ids reported as lit or dropped, or the note of who ran a
 * model last. Where times matter the Clock is set by hand, and it is put back after each test.
 */
import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { Clock } from '#packages/store'
import { LISTED, listed, offer, scratchHome } from '../fixtures/home.ts'

afterEach(() => Clock.use(null))

const SONNET = 'anthropic/claude-sonnet-5.5'
const QWEN = 'qwen/qwen3-8b'

test('offers light the rows that they match', () => {
  // An offer from another section lights nothing. gpt-6-luna belongs to a plan, so Codex lights it
  // and OpenRouter alone doesn’t. Local names such as qwen3:latest or a GGUF’s file name still
  // find their row, and a name that resembles no row is left alone.
  for (const [provider, given, lit] of [
    ['openrouter', { id: SONNET }, [SONNET]],
    ['openrouter', { id: SONNET, section: 'image' }, []],
    ['openrouter', { id: 'openai/gpt-6-luna' }, []],
    ['codex', { id: 'gpt-6-luna', same: 'openai/gpt-6-luna' }, ['openai/gpt-6-luna']],
    ['ollama', { id: 'qwen3:latest' }, [QWEN]],
    ['lm-studio', { id: 'Qwen/Qwen3-8B-Instruct-GGUF' }, [QWEN]],
    ['anthropic', { id: 'claude-sonnet-5-5', name: 'Claude Sonnet 5.5' }, [SONNET]],
    ['lm-studio', { id: '模型' }, []],
  ] as const) {
    const home = scratchHome()
    const { lit: now } = home.connect(provider, [offer(given.id, given)])
    assert.deepEqual(now, lit, `${provider} ${given.id}`)
  }
})

test('models that one connection offers side by side stay apart', () => {
  const home = scratchHome({
    models: [...LISTED, listed('openai/gpt-5'), listed('acme/tall'), listed('acme/wide')],
  })
  const router = home.connect('openrouter')
  // Facts, even empty ones, make an OpenRouter offer keep its id as the row’s; without them the
  // row would be openrouter/acme/tall.
  for (const id of ['openai/gpt-5', 'acme/tall', 'acme/wide']) {
    home.library.add(router.conn, offer(id, { facts: {} }))
  }
  const { conn } = home.connect('my-server', [
    offer('gpt-5-chat-latest', { name: 'GPT-5' }),
    offer('gpt-5'),
    offer('tall-chat'),
    offer('tall-instruct'),
    offer('Wide-GGUF'),
    offer('wide-4bit'),
  ])
  const runAs = (id: string) =>
    home.library.get(id)?.runs.find(({ provider }) => provider === conn.id)?.model
  // The plain gpt-5 wins over its chat variant. tall-chat and tall-instruct are equally near to
  // acme/tall, so neither is taken. Wide-GGUF and wide-4bit count as the same model, and the first
  // one offered runs it.
  assert.deepEqual(
    { gpt: runAs('openai/gpt-5'), tall: runAs('acme/tall'), wide: runAs('acme/wide') },
    { gpt: 'gpt-5', tall: undefined, wide: 'Wide-GGUF' },
  )

  // The server already runs the row as gpt-5, so the variant gets a row of its own instead of
  // replacing that run.
  const chat = home.library.add(conn, offer('gpt-5-chat-latest'))
  assert.deepEqual([chat.added, runAs('openai/gpt-5')], [true, 'gpt-5'])
})

test('one company’s model never becomes another’s of the same name', () => {
  const home = scratchHome()
  const [openai, azure] = [offer('openai/gpt-5'), offer('azure/gpt-5')]
  const { conn } = home.connect('box', [], { provider: 'endpoint', free: true })
  const ids = [openai, azure].map((one) => home.library.add(conn, one).model.id)
  const runs = () => ids.map((id) => home.library.get(id)?.runs[0]?.model)
  assert.deepEqual(runs(), ['openai/gpt-5', 'azure/gpt-5'])
  // The order of the offers is turned round, and each row must still stay with the model it ran
  // before.
  home.library.light(conn, [azure, openai])
  assert.deepEqual(runs(), ['openai/gpt-5', 'azure/gpt-5'])
  // What is left resembles the first row by name, but its owner is azure and not openai, so that
  // row loses its run.
  home.library.light(conn, [azure])
  assert.deepEqual(runs(), [undefined, 'azure/gpt-5'])
})

test('a renewed run keeps its time; one no longer offered goes', () => {
  const home = scratchHome()
  Clock.use({ now: () => 10 })
  const { conn } = home.connect('openrouter', [offer(SONNET), offer(QWEN)])
  Clock.use({ now: () => 20 })
  const price = { usd: 0.5, per: 'message' } as const
  // The second lighting comes at 20. Sonnet’s run takes the new price but keeps its time of 10,
  // and Qwen’s run, missing from the offers, is dropped and noted as last run at 20.
  const again = home.library.light(conn, [offer(SONNET, { price })])
  assert.deepEqual(again, { lit: [], dropped: [QWEN] })
  assert.deepEqual(home.library.get(SONNET)?.runs, [
    { provider: 'openrouter', model: SONNET, price, tier: 'paid', at: 10 },
  ])
  const was = { provider: 'openrouter', name: 'OpenRouter', at: 20 }
  assert.deepEqual(home.library.get(QWEN)?.was, was)

  // A removed pick keeps its runs, so disconnecting still has to take them away and note who had
  // them, without reporting the id.
  home.library.remove(SONNET)
  assert.deepEqual(home.disconnect('openrouter'), [], 'a taken-out pick isn’t told of')
  assert.deepEqual(home.library.restore(SONNET)?.was, was)
})

test('a plan’s model comes back with the connection that it was added from', () => {
  const home = scratchHome()
  const luna = offer('openai/gpt-6-luna')
  const { conn } = home.connect('openrouter', [luna])
  const runs = () => home.library.get(luna.id)?.providers
  // Offering a plan’s model isn’t enough for OpenRouter to run it; somebody has to add it first.
  assert.deepEqual(runs(), [])
  home.library.add(conn, luna)
  // Losing the run writes openrouter into the row’s `addedFrom`, and so the next connection lights
  // what the first one passed over.
  home.disconnect('openrouter')
  assert.deepEqual(runs(), [])
  home.connect('openrouter', [luna])
  assert.deepEqual(runs(), ['openrouter'])
})

test('how a run is paid decides its price', () => {
  const home = scratchHome()
  home.connect('ollama', [offer('qwen3:latest')])
  home.connect('codex', [offer('x', { same: QWEN })])
  home.connect('anthropic', [offer('claude-sonnet-5-5', { same: SONNET })])
  const runs = [QWEN, SONNET].flatMap((id) => home.library.get(id)?.runs ?? [])
  // Ollama’s run is free, so its price and tokens are zero. A plan’s run has a null price and no
  // tokens. Anthropic’s offer brings no price, so the row’s listed token prices are taken and the
  // message price is worked out from them.
  assert.deepEqual(
    runs.map(({ tier, price, tokens }) => [tier, price, tokens]),
    [
      ['free', { usd: 0, per: 'message' }, { in: 0, out: 0 }],
      ['subscription', null, undefined],
      ['paid', { usd: 0.016, per: 'message', about: true }, { in: 0.000_003, out: 0.000_015 }],
    ],
  )
})

test('an offer is added under its provider’s name, or to the row that it is', () => {
  const home = scratchHome()
  // The prefix is the provider or maker, but for a plain address it is the connection’s id, as in
  // my-server/big. A model with a path goes by its name, not its id. Hugging Face ids, and
  // OpenRouter ids that come with facts, stay whole.
  for (const [id, provider, given, made] of [
    ['ollama', 'ollama', { id: 'mine:7b' }, 'ollama/mine:7b'],
    ['anthropic', 'anthropic', { id: 'claude-next' }, 'anthropic/claude-next'],
    ['my-server', 'endpoint', { id: 'big' }, 'my-server/big'],
    ['lm-studio', 'lm-studio', { id: 'f', name: 'File', path: '/f.gguf' }, 'lm-studio/File'],
    ['huggingface', 'huggingface', { id: 'acme/wide' }, 'acme/wide'],
    ['openrouter', 'openrouter', { id: 'acme/tall', facts: { best: 'All' } }, 'acme/tall'],
  ] as const) {
    const { conn } = home.connect(id, [], { provider })
    const first = home.library.add(conn, offer(given.id, given))
    assert.deepEqual(
      { id: first.model.id, added: first.added, gone: first.model.gone },
      { id: made, added: true, gone: false },
    )
    assert.equal(home.library.add(conn, offer(given.id, given)).added, false)
  }
  const model = home.library.get('acme/tall')
  // The offer’s own facts replace only what they name: `best` is theirs, while the line and the
  // tools are the defaults for text.
  assert.deepEqual(
    { best: model?.best, line: model?.line, tools: model?.tools },
    { best: 'All', line: 'Answers, from words.', tools: true },
  )

  const conn = home.providers.get('openrouter') as never
  // Adding a removed pick counts as added, because it appears again; adding it once more only
  // renews its run.
  home.library.remove(SONNET)
  assert.equal(home.library.add(conn, offer(SONNET)).added, true, 'a pick comes back')
  assert.equal(home.library.add(conn, offer(SONNET)).added, false)
})
