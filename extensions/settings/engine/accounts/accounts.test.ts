import assert from 'node:assert/strict'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { Hono } from 'hono'
import type { Caller } from '#packages/contracts'
import { inEngine } from '#packages/engine'
import { type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import { codingHelpers, type HelperDetection } from '#packages/helpers'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import type { HelperState } from '#packages/models'
import { platformWords } from '#packages/os'
import { openaiServer } from '../../../../tests/fakes/openai-server.ts'
import { accountRoutes } from '../door/account-routes.ts'
import type { AccountsPage, RemovingPreview } from '../types.ts'

type Answer = { ok: boolean; line?: string; name?: string; fix?: string; accounts: AccountsPage }

const AGENT: Caller = { origin: 'chat', agent: 'chat' }

async function start(t: TestContext, options: TestAppOptions = {}) {
  const app = await testApp(t, join(import.meta.dirname, '../..'), options)
  const server = await openaiServer()
  t.after(server.close)
  const press = async (route: string, body?: unknown) =>
    (await app.ask<Answer>(`POST /settings/${route}`, body)).body
  return {
    ...app,
    server,
    press,
    connectBox: () =>
      press('providers/address/connect', { address: ` ${server.address} `, name: 'My Box' }),
    accounts: async () => (await app.ask<AccountsPage>('GET /settings/accounts')).body,
  }
}

test('a model server is connected by its address, asked again, and removed', async (t) => {
  const { ask, connectBox, press, accounts } = await start(t)
  const box = async () => (await accounts()).providers.find(({ id }) => id === 'my-box')

  const connected = await connectBox()
  assert.deepEqual({ ok: connected.ok, name: connected.name }, { ok: true, name: 'My Box' })
  assert.deepEqual(
    connected.accounts.providers.map(({ id, fromEnv }) => ({ id, fromEnv })),
    [
      { id: 'openrouter', fromEnv: true },
      { id: 'my-box', fromEnv: undefined },
    ],
  )
  const { state, tier, listed, money, untold } = (await box()) ?? {}
  assert.deepEqual(
    { state, tier, listed, money, untold },
    { state: 'connected', tier: 'free', listed: 1, money: undefined, untold: undefined },
  )

  const refused = await press('providers/address/connect', { address: 'box' })
  assert.deepEqual(refused, { ok: false, line: '“box” isn’t an address.' })
  const moved = await press('providers/my-box/change', { address: 'http://127.0.0.1:9/v1' })
  assert.deepEqual({ ok: moved.ok, line: moved.line }, { ok: false, line: 'My Box didn’t answer.' })
  assert.equal(
    (await press('providers/my-box/refresh')).line,
    'My Box answered. It runs 0 of your models. It lists 1.',
  )
  assert.equal((await press('providers/my-box/remove')).line, 'My Box is removed.')
  assert.equal(await box(), undefined)

  for (const [route, status, line] of [
    ['providers/nobody/connect', 400, 'There is no provider called nobody.'],
    ['providers/codex/connect', 403, 'Codex isn’t connected with a key.'],
    ['providers/my-box/change', 400, 'There is no provider of yours called my-box.'],
    ['connectors/mine/remove', 403, 'There is no connector of yours called mine.'],
  ] as const) {
    const { status: answered, body } = await ask<{ line: string }>(`POST /settings/${route}`)
    assert.deepEqual({ answered, line: body.line }, { answered: status, line })
  }
})

test('the models of one’s own server come into the library with one press', async (t) => {
  const { ask, server, connectBox, press } = await start(t)
  await connectBox()
  const { line, accounts } = await press('providers/my-box/models')
  assert.equal(line, 'My Box runs 1 model for you.')
  assert.equal(accounts.providers.find(({ id }) => id === 'my-box')?.runs, 1)
  assert.equal((await ask('POST /settings/providers/openrouter/models')).status, 400)
  assert.equal(server.chats.length, 0)
})

test('what removing a provider would change, and what then stays greyed', async (t) => {
  const { ask, press } = await start(t)
  const { body } = await ask<RemovingPreview>('GET /settings/providers/openrouter/removing')
  assert.equal(body.name, 'OpenRouter')
  assert.ok(body.only.length > 3)
  const writer = body.moves.find(({ label }) => label.startsWith('Writing'))
  assert.ok(writer?.from && writer.to === null && writer.why)
  assert.equal((await ask('GET /settings/providers/codex/removing')).status, 400)

  const { line = '' } = await press('providers/openrouter/remove')
  assert.match(line, /^OpenRouter is removed\. .+ and .+ stay in your library, greyed, until /)
  const again = await press('providers/openai/turn-on')
  assert.equal(
    again.line,
    'OpenAI is connected with a key, in its connect sheet in Settings › Accounts.',
  )
  assert.deepEqual(again.accounts.providers, [])
})

test('an agent reads the providers freely, and asks before it removes one', async (t) => {
  const { e, connectBox } = await start(t)
  await connectBox()
  const call = (input: object) => e.dispatch('settings.provider', input, AGENT)
  const { summary, open } = await call({ action: 'list' })
  assert.match(
    summary,
    /^2 providers\. OpenRouter: runs \d+ of your models, \$0\.00 this month\. My Box: runs 0 of your models, free\.$/,
  )
  assert.equal(open, '#/settings/accounts')
  await assert.rejects(call({ action: 'refresh' }), {
    line: 'Say which provider.',
    detail: 'Yours: OpenRouter, My Box.',
  })
  await assert.rejects(call({ action: 'removes', provider: 'My Box' }), { status: 400 })

  for (const [value, state] of [
    ['no', 'failed'],
    ['yes', 'done'],
  ] as const) {
    const removing = call({ action: 'remove', provider: 'my box' })
    while (e.asks.waiting().length === 0) await new Promise(setImmediate)
    const [ask] = e.asks.waiting()
    assert.equal(ask?.title, 'Remove My Box from your providers?')
    e.asks.answer(ask?.id ?? '', value)
    assert.equal((await removing).state, state)
  }
  assert.equal(e.models.providers.get('my-box'), undefined)
})

test('a plan is shown as its coding helper is, which the models are told of', async (t) => {
  const claude = { now: { state: 'not_installed' } as HelperDetection, looks: 0 }
  const detect = async () => claude.now
  const missing = async (): Promise<HelperDetection> => ({ state: 'not_installed' })
  const helpers = codingHelpers({
    drivers: {
      'claude-code': { ...fakeHelper([]).driver, detect },
      codex: { ...fakeHelper([], 'codex').driver, detect: missing },
    },
  })
  t.after(helpers.stop)
  const { e, accounts } = await start(t, {
    codingHelpers: helpers,
    helpers: {
      list: () => [
        {
          id: 'claude-code',
          name: 'Claude Code',
          logo: 'claude-code',
          account: 'Claude',
          maker: 'anthropic',
          effort: true,
          models: [],
        },
      ],
      async detect(): Promise<HelperState> {
        claude.looks++
        return claude.now.state
      },
    },
  })
  let now = e.store.now()
  e.store.now = () => now
  const plan = async () => (await accounts()).providers.find(({ id }) => id === 'claude-code')?.plan

  assert.equal(await plan(), undefined)
  claude.now = { state: 'ready', bin: '/none/claude', who: 'ann@example.com' }
  helpers.forget('claude-code')
  const row = await plan()
  assert.deepEqual(row, {
    account: 'Claude',
    state: 'ready',
    who: 'ann@example.com',
    by: 'yours',
    page: 'https://code.claude.com/docs/en/setup',
  })

  claude.now = { state: 'signed_out', bin: '/none/claude' }
  helpers.forget('claude-code')
  const { looks } = claude
  assert.equal((await plan())?.state, 'signed_out')
  assert.equal(claude.looks, looks, 'it looked just now')
  now += 15_000
  await plan()
  assert.ok(claude.looks > looks)

  await e.models.providers.remove('claude-code')
  claude.now = { state: 'ready', bin: '/none/claude' }
  helpers.forget('claude-code')
  now += 15_000
  claude.looks = 0
  await plan()
  assert.equal(claude.looks, 0, 'no look turns it on again')
})

test('what needs the person, and how a service is connected', async (t) => {
  const { e } = await start(t)
  const door = new Hono()
  const ask = async (path: string) => {
    const answer = await door.request(path)
    return answer.status === 200 ? answer.json() : answer.status
  }
  let services: object[] | undefined
  door.onError((_, c) => c.text('', 500))
  door.use((_, next) => inEngine(e, next))
  accountRoutes(door)
  door.get('/services', (c) => (services ? c.json(services) : c.notFound()))
  door.get('/settings/how/sentry', (c) => c.json({ kind: 'key', page: 'sentry.io' }))
  door.get('/settings/how/slack', (c) => c.json({ kind: 'browser', button: 'Another' }))

  assert.deepEqual(await ask('/settings/side'), { ready: true, needYou: 0 })
  assert.equal(await ask('/settings/how/slack'), 500)
  services = [
    { id: 'slack', name: 'Slack', effort: 2, accounts: [{ failed: true }, {}], unfinished: true },
    { id: 'sentry', name: 'Sentry' },
  ]
  assert.deepEqual(await ask('/settings/side'), { ready: true, needYou: 2 })
  await e.models.providers.remove('openrouter')
  assert.deepEqual(await ask('/settings/side'), { ready: false, needYou: 3 })

  for (const [id, expected] of [
    ['sentry', { kind: 'key', page: 'sentry.io' }],
    ['slack', { kind: 'browser', button: 'Sign in with Slack', minutes: 2, page: 'slack.com' }],
    [
      'youtube',
      { kind: 'browser', button: 'Sign in with Google', minutes: 1, page: 'youtube.com' },
    ],
    [
      'constructor',
      { kind: 'browser', button: 'Sign in with constructor', minutes: 1, page: 'constructor.com' },
    ],
  ] as const) {
    assert.deepEqual(await ask(`/settings/how/${id}`), expected)
  }
  const { kind, button, page } = (await ask('/settings/how/apple')) as Record<string, string>
  assert.deepEqual(
    { kind, button, page },
    {
      kind: 'mac',
      button: `Allow on this ${platformWords().computer}`,
      page: 'System Settings › Privacy & Security',
    },
  )
})
