import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { engine } from '#packages/engine'
import { memoryKeychain } from '#packages/models'
import { refusedSecrets } from '#packages/store'
import { openrouter } from '../../../../tests/fakes/openrouter.ts'
import { routerAccount } from './router-account.ts'

const OFF = { state: 'not_connected' }
const WRONG = { ...OFF, error: 'wrong_key' }

async function start(t: TestContext, env: Record<string, string> = {}) {
  const router = await openrouter(t)
  const keychain = memoryKeychain()
  const e = engine({ memory: true, quiet: true, keychain, env, fetch: router.fetch })
  t.after(() => e.close())
  await e.models.ready()
  const clock = { now: 1_800_000_000_000 }
  e.store.now = () => clock.now
  const opened: URL[] = []
  const account = routerAccount(e, async (page) => opened.push(new URL(page)) > 0)
  /** The state once a pasted key is settled. */
  const paste = async (key: string) => {
    assert.deepEqual(account.key(key), { state: 'checking' })
    await account.settled()
    return account.state()
  }
  return { router, keychain, e, clock, opened, account, paste }
}

test('a pasted key is stored once OpenRouter took it, with the least that it may spend', async (t) => {
  const { router, keychain, e, account, paste } = await start(t)
  assert.deepEqual(await account.state(), OFF)

  const requestsBefore = router.requests.length
  assert.deepEqual([await paste(' '), await paste('sk-or-…')], [WRONG, WRONG])
  assert.equal(router.requests.length, requestsBefore, 'no request for what can’t be a key')
  assert.deepEqual(await paste('sk-or-unknown'), WRONG)
  router.fails(500)
  assert.deepEqual(await paste('sk-or-good'), { ...OFF, error: 'offline' })
  router.fails()
  assert.deepEqual(keychain.all(), {})

  for (const [limit, closed, balance, why] of [
    [2.5, false, 2.5, 'the key’s limit'],
    [undefined, false, 7, 'the account’s credits'],
    [20, false, 7, 'the lesser of both'],
    [2.504, true, 2.5, 'to the cent'],
    [undefined, true, undefined, 'nothing is known'],
  ] as const) {
    const key = `sk-or-${limit}-${closed}`
    router.keys.set(key, { closed, ...(limit && { limit }) })
    const state = await paste(key)
    assert.equal(state.state, 'connected')
    assert.equal('balance' in state ? state.balance : undefined, balance, why)
    assert.deepEqual(keychain.all(), { 'provider.openrouter': key })
  }
  assert.equal(e.models.providers.get('openrouter')?.state, 'connected')
})

test('what it lasts for is whole messages; pictures without a price are none', async (t) => {
  const { router, e, paste } = await start(t)
  const { library } = e.models
  const run = library.get('openai/gpt-5.6-luna')
  t.mock.method(library, 'forRole', () => undefined)
  t.mock.method(library, 'run', () => undefined)
  t.mock.method(library, 'resolve', () => ({ ...run, price: { usd: 0.1, per: 'message' } }))
  t.mock.method(library, 'all', () => [])
  router.keys.set('sk-or-good', { limit: 0.3 })
  assert.deepEqual(await paste('sk-or-good'), {
    state: 'connected',
    balance: 0.3,
    lasts: { messages: 3, pictures: 0 },
    adding: false,
  })
})

test('only the latest paste counts, and none after Cancel or Disconnect', async (t) => {
  const { router, keychain, e, account, paste } = await start(t)
  for (const key of ['one', 'two', 'three']) router.keys.set(key, {})
  const stored = () => keychain.all()['provider.openrouter']

  for (const overtake of [account.cancel, account.disconnect]) {
    const { promise, resolve } = Promise.withResolvers<void>()
    router.holds(promise)
    account.key('one')
    const over = overtake()
    resolve()
    router.holds()
    assert.deepEqual(await over, OFF)
    await account.settled()
    assert.deepEqual([await account.state(), stored()], [OFF, undefined])
  }

  const { promise, resolve } = Promise.withResolvers<void>()
  router.holds(promise)
  account.key('one')
  account.key('two')
  resolve()
  await account.settled()
  assert.equal(stored(), 'two')

  // Too late to be ended: it is stored already, so it is taken back.
  await account.disconnect()
  const set = keychain.set
  keychain.set = async (name, key) => {
    account.cancel()
    await set(name, key)
  }
  account.key('three')
  await account.settled()
  assert.deepEqual([await account.state(), stored()], [OFF, undefined])

  keychain.set = async () => {
    throw new Error('locked')
  }
  assert.deepEqual(await paste('one'), WRONG)
  keychain.set = refusedSecrets('No keyring.', 'Set one up.').set
  assert.deepEqual(await paste('one'), { ...WRONG, line: 'No keyring.', fix: 'Set one up.' })
  assert.equal(e.models.providers.get('openrouter')?.state, 'off')
})

test('a key given or taken away elsewhere ends what the card still checks', async (t) => {
  const { router, keychain, e, account, paste } = await start(t)
  const { providers } = e.models
  for (const key of ['one', 'two']) router.keys.set(key, {})
  const stored = () => keychain.all()['provider.openrouter']
  const whileChecking = async (work: () => Promise<unknown>) => {
    const { promise, resolve } = Promise.withResolvers<void>()
    router.holds(promise)
    account.key('one')
    await new Promise(setImmediate)
    const done = work()
    resolve()
    router.holds()
    await Promise.all([done, account.settled()])
    return [(await account.state()).state, stored()]
  }
  assert.deepEqual(await whileChecking(() => providers.connect('openrouter', { key: 'two' })), [
    'connected',
    'two',
  ])
  assert.deepEqual(await whileChecking(() => providers.remove('openrouter')), [
    'not_connected',
    undefined,
  ])
  assert.deepEqual(await account.state(), OFF)

  assert.deepEqual(await paste('wrong'), WRONG)
  await providers.connect('openrouter', { key: 'two' })
  assert.equal((await account.state()).state, 'connected')
})

test('a key in the environment doesn’t connect an account that was turned off', async (t) => {
  const { router, e, account, paste } = await start(t, { OPENROUTER_API_KEY: 'from-env' })
  router.keys.set('sk-or-good', {})
  assert.partialDeepStrictEqual(await paste('sk-or-good'), {
    ...WRONG,
    fix: 'Change OPENROUTER_API_KEY there or take it out, then start The Tessary again.',
  })
  router.keys.set('from-env', {})
  assert.equal((await account.state()).state, 'connected')

  await e.models.providers.remove('openrouter')
  assert.deepEqual(await account.state(), OFF)
  await paste('from-env')
  assert.equal(e.models.providers.get('openrouter')?.state, 'connected')
  assert.equal(await account.balance(), 7)
})

test('a sign-in in the browser comes back with a code for a key', async (t) => {
  const { router, clock, opened, account, keychain } = await start(t)
  const back = 'http://localhost:5181/openrouter/callback'
  assert.equal(await account.callback({ code: 'early' }), 'stale')

  const since = clock.now
  assert.deepEqual(account.browser(back), { state: 'waiting', since })
  clock.now += 1000
  assert.deepEqual(account.browser(back), { state: 'waiting', since })
  const [first, second] = opened
  assert.equal(first?.href, second?.href, 'the same sign-in')
  assert.deepEqual(
    [...(first?.searchParams.keys() ?? [])],
    ['callback_url', 'code_challenge', 'code_challenge_method'],
  )
  assert.equal(first?.searchParams.get('callback_url'), back)

  assert.equal(await account.callback({}), 'refused')
  assert.deepEqual(await account.state(), { ...OFF, error: 'refused' })
  account.browser(back)
  assert.equal(await account.callback({ code: 'unknown' }), 'refused')

  account.browser(back)
  router.codes.set('a-code', 'sk-or-new')
  router.keys.set('sk-or-new', {})
  const answers = await Promise.all([
    account.callback({ code: 'a-code' }),
    account.callback({ code: 'a-code' }),
  ])
  assert.deepEqual(answers, ['connected', 'stale'])
  assert.deepEqual(keychain.all(), { 'provider.openrouter': 'sk-or-new' })
  const traded = router.requests.findLast(({ route }) => route === 'POST /auth/keys')?.body
  const verifier = String(traded?.code_verifier)
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(verifier))
  assert.equal(verifier.length, 43)
  assert.equal(Buffer.from(digest).toString('base64url'), first?.searchParams.get('code_challenge'))

  account.browser(back)
  assert.deepEqual(account.cancel(), OFF)
  assert.equal(await account.callback({ code: 'a-code' }), 'stale')
})

test('the balance is kept, and read again and again while money is awaited', async (t) => {
  const { router, clock, opened, account, paste, e } = await start(t)
  assert.deepEqual([await account.addMoney(), opened], [OFF, []])
  router.keys.set('good', {})
  await paste('good')

  const money = async () => {
    const state = await account.state()
    return state.state === 'connected' ? [state.balance, state.adding] : state
  }
  router.account.credits = 9
  assert.deepEqual(await money(), [7, false])
  clock.now += 60_000
  assert.deepEqual(await money(), [6, false])
  // Accounts and Usage show this very sum.
  const connection = e.models.providers.get('openrouter')
  assert.equal(connection?.money.kind === 'balance' && connection.money.usd, 6)

  const every = t.mock.method(e, 'every')
  const emit = t.mock.method(e.events, 'emit')
  await account.addMoney()
  assert.equal(opened.at(-1)?.pathname, '/settings/credits')
  assert.deepEqual(await money(), [6, true])
  const look = every.mock.calls[0]?.arguments[2] ?? assert.fail('nobody looks for the money')
  await look()
  assert.equal(emit.mock.callCount(), 1, 'it hasn’t come')
  router.account.credits = 29
  clock.now += 5_000
  await look()
  assert.equal(emit.mock.callCount(), 2, 'the window is told')
  assert.deepEqual(await money(), [26, false])

  await account.addMoney()
  clock.now += 3_600_000
  router.fails(500)
  assert.deepEqual(await money(), [26, false], 'the last one read, and nothing awaited any more')
})
