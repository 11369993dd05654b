import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import type { HelperState } from '#packages/models'
import { testModels } from '../test-models.ts'
import type { WorkChoice } from '../types.ts'
import { defaultsView } from './defaults-view.ts'

const SONNET = '@openrouter/anthropic/claude-sonnet-5.5'

async function start(t: TestContext, states: Record<string, HelperState>) {
  const app = await testModels(t, { states })
  return {
    ...app,
    /** The row of a kind of work as it stands now. */
    async row(app_: string, role: string) {
      const { rows } = await app.within(defaultsView)
      const row = rows.find((one) => one.app === app_ && one.role === role)
      assert.ok(row)
      return row
    },
  }
}

const marked = (choices: WorkChoice[], mark: 'on' | 'default' | 'usual') =>
  choices.filter((choice) => choice[mark]).map(({ by }) => by)

test('a helper’s models can be picked once it is ready', async (t) => {
  const { e, row } = await start(t, { 'claude-code': 'ready', codex: 'signed_out' })
  const changes = await row('code', 'changes')
  assert.deepEqual(changes.who, {
    name: 'Claude Code',
    detail: 'Opus 5.5',
    logo: 'claude-code',
    tier: 'subscription',
    price: '$0.00 a use',
  })
  const plan = { logo: 'claude-code', group: 'plan', tier: 'subscription', state: 'ready' }
  const price = 'On your Claude plan · $0.00 a use'
  const opus = { helper: 'claude-code', model: 'opus' }
  const sonnet = { helper: 'claude-code', model: 'sonnet' }
  assert.deepEqual(changes.choices, [
    {
      by: opus,
      name: 'Claude Code',
      detail: 'Opus 5.5',
      price,
      ...plan,
      usual: true,
      default: true,
    },
    { by: sonnet, name: 'Claude Code', detail: 'Sonnet 5.5', price, ...plan },
    {
      by: { helper: 'codex' },
      name: 'Codex',
      logo: 'codex',
      group: 'plan',
      tier: 'subscription',
      price: 'On your OpenAI plan',
      state: 'signed_out',
      off: 'Signed out',
    },
  ])
  assert.equal(changes.shipped, 'Claude Code when it’s ready, else Codex when it’s ready')

  e.models.who.setDefault('design', 'pages', { model: SONNET })
  const pages = await row('design', 'pages')
  const { yours, choices } = pages
  assert.deepEqual(
    { yours, on: marked(choices, 'on'), shipped: marked(choices, 'default') },
    { yours: true, on: [{ model: SONNET }], shipped: [opus] },
  )
  assert.deepEqual(pages.who?.model, 'anthropic/claude-sonnet-5.5')
})

test('an app that can do nothing yet has no work to give', async (t) => {
  const { e, within } = await start(t, {})
  const apps = async () => (await within(defaultsView)).rows.map(({ app }) => app)
  assert.equal((await apps()).includes('lab'), true)
  e.registry.remove('lab.work')
  assert.equal((await apps()).includes('lab'), false)
})

test('without a ready helper the person picks', async (t) => {
  const { row } = await start(t, { codex: 'not_installed' })
  const pages = await row('design', 'pages')
  assert.equal(pages.who, null)
  assert.match(pages.refused?.line ?? '', /^Codex isn’t ready on this .+, and no model is picked/)
  assert.equal(
    pages.shipped,
    'claude-code when it’s ready, else Codex when it’s ready, else you pick a model',
  )
  assert.deepEqual([pages.choices[0]?.state, marked(pages.choices, 'default')], ['missing', []])
  assert.ok(pages.choices.length > 3)

  const theme = await row('settings', 'theme')
  assert.equal(theme.shipped, 'Claude Sonnet 5.5 through OpenRouter (paid)')
  assert.deepEqual(marked(theme.choices, 'default'), [{ model: SONNET }])
})

test('Studio picks nobody where nothing runs that makes such things', async (t) => {
  const { e, row } = await start(t, {})
  assert.equal((await row('studio', 'sound')).who?.name, 'Studio’s pick for each kind')
  await e.models.providers.remove('openrouter')
  const sound = await row('studio', 'sound')
  assert.deepEqual([sound.who, sound.refused?.line], [null, 'None of your models makes sound yet.'])
  e.hooks.connections = { accounts: () => ['me'] } as never
  assert.ok((await row('studio', 'sound')).who, 'ElevenLabs reads words out')
  assert.equal((await row('studio', 'video')).who, null)
})

test('who runs an agent is told, and who stepped in for whom', async (t) => {
  const { e, row } = await start(t, { 'claude-code': 'signed_out', codex: 'ready' })
  const agent = { name: 'chat', owner: 'chat', role: 'agent', runners: ['builtin' as const] }
  e.models.who.declare([agent])
  assert.equal((await row('chat', 'agent')).runner, 'Built-in on GPT-5.6 Luna')
  const pages = await row('design', 'pages')
  assert.deepEqual(
    { fellBack: pages.fellBack, runner: pages.runner },
    { fellBack: 'Claude Code isn’t ready', runner: undefined },
  )
})

test('models are offered where the work may run, the paid ones first', async (t) => {
  const { e, connectBox, row } = await start(t, {})
  const { library, providers, shelf } = e.models
  const { box } = await connectBox('My Box', 'org/tiny')
  const [tiny] = await providers.offers(box.id)
  assert.ok(tiny)
  library.add(box, tiny)
  const chat = await row('chat', 'agent')
  assert.deepEqual(chat.choices.at(-1), {
    by: { model: '@my-box/my-box/org/tiny' },
    name: 'tiny',
    detail: 'My Box',
    logo: 'endpoint',
    group: 'free',
    tier: 'free',
    price: 'On your own server',
    provider: { id: 'my-box', name: 'My Box', logo: 'endpoint', via: 'on' },
  })
  assert.deepEqual(marked(chat.choices, 'on'), [])

  const quick = await row('*', 'quick')
  assert.ok(quick.house && quick.choices.length > 3)
  assert.ok(quick.choices.every(({ provider }) => provider?.via === 'through'))

  const own = { id: 'm', name: 'spam', at: 1, kind: 'yours', mark: 'Yours' } as const
  const runs = { runner: 'lab.run_model', classifies: ['mail'] }
  shelf.set('lab', [{ ...own, ...runs }])
  assert.deepEqual((await row('*', 'judge')).kept, [{ name: 'spam', mark: 'Yours', ...runs }])
  assert.equal('kept' in quick, false)

  const image = await row('studio', 'image')
  assert.deepEqual(image.who, {
    name: 'Studio’s pick for each kind',
    logo: 'studio',
    tier: 'paid',
    price: 'Priced before it runs',
  })
  assert.ok(image.choices.every(({ price }) => price.endsWith(' an image')))
})

test('3D is picked by how good a model is to be', async (t) => {
  const { e, row } = await start(t, {})
  e.models.who.setDefault('threed', 'models', { model: 'good' })
  const { who, shipped, choices } = await row('threed', 'models')
  assert.deepEqual(
    { name: who?.name, detail: who?.detail },
    { name: 'Good', detail: 'Hunyuan 3D 3.1 Rapid · Runware' },
  )
  assert.equal(
    shipped,
    'Quick, TRELLIS.2 on Runware (paid, about $0.06 a model); Good and Best are picked on each make',
  )
  assert.deepEqual(
    choices.map(({ name, price }) => [name, price]),
    [
      ['Quick', 'About $0.06 a model · Runware'],
      ['Good', 'About $0.23 a model · Runware'],
      ['Best', '$0.80 a model · Runware'],
    ],
  )
  assert.deepEqual(marked(choices, 'on'), [{ model: 'good' }])
  assert.deepEqual(marked(choices, 'default'), [{ model: 'quick' }])
})
