import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { NOW, testServices } from '../accounts/test-services.ts'
import type { AccountRow, Seams } from '../types.ts'
import { challengeOf } from './authorize-link.ts'

type Answer = Response | undefined
type Form = Record<string, string>

/**
 * Home of a person who signs in by OAuth. `token` plays the services’ token addresses, undefined
 * for no answer; every other request is answered as the account ada@example.com.
 */
async function setUp(
  t: TestContext,
  token: (form: Form, n: number) => Answer,
  more: Seams & { rows?: Partial<AccountRow>[]; keys?: Form } = {},
) {
  const asked: Form[] = []
  const opened: URL[] = []
  const home = await testServices(t, {
    open: (link) => void opened.push(new URL(link)),
    async fetch(url, init) {
      const address = String(url)
      if (address.endsWith('devicecode')) return Response.json(DEVICE)
      if (!address.endsWith('/token')) {
        return Response.json({ email: 'ada@example.com', mail: 'ada@example.com' })
      }
      const form = Object.fromEntries(new URLSearchParams(String(init?.body)))
      const answer = token(form, asked.push(form))
      if (!answer) throw new TypeError('fetch failed')
      return answer
    },
    ...more,
  })
  const { catalogue } = home.services
  const words = { logo: '', line: '', for: [], can: '', reads: '', how: '', effort: 2 }
  catalogue.addWords({ id: 'google', name: 'Google', ...words }, [])
  catalogue.addWays('google', [{ id: 'client', label: 'Your own client', action: 'oauth' }])
  return { ...home, asked, opened }
}

const DEVICE = {
  device_code: 'd',
  user_code: 'ABCD',
  verification_uri: 'https://microsoft.com/link',
  expires_in: 900,
}
const tokens = () => Response.json({ access_token: 'a', refresh_token: 'r', expires_in: 3_600 })
const error = (name: string) => Response.json({ error: name }, { status: 400 })
const GOOGLE_CLIENT = '{"web":{"client_id":"c","client_secret":"s"}}'

test('a code that the service shows is pasted back, and spent once', async (t) => {
  const { services, keychain, asked, opened } = await setUp(t, tokens)
  await assert.rejects(services.connect('dropbox', {}), { line: 'Paste your app key first.' })
  await services.connect('dropbox', { way: 'app', keys: ['abc'] })
  const {
    code_challenge: challenge,
    state,
    ...query
  } = Object.fromEntries(opened[0]?.searchParams ?? [])
  assert.deepEqual(Object.entries(query), [
    ['client_id', 'abc'],
    ['response_type', 'code'],
    ['code_challenge_method', 'S256'],
    ['token_access_type', 'offline'],
  ])
  assert.equal(state?.length, 24)

  // biome-ignore lint/suspicious/noThenProperty: the code that Dropbox showed, never awaited
  const pasted = { way: 'app', then: ' shown ' }
  await Promise.all([services.connect('dropbox', pasted), services.connect('dropbox', pasted)])
  const [{ code_verifier: verifier = '', ...form } = {}, ...others] = asked
  assert.deepEqual(
    { form, others },
    { form: { grant_type: 'authorization_code', code: 'shown', client_id: 'abc' }, others: [] },
  )
  assert.equal(challengeOf(verifier), challenge)
  assert.deepEqual(services.accountIds('dropbox'), ['ada@example.com'])
  assert.deepEqual(keychain.all(), {
    'connector.dropbox.ada@example.com': 'a',
    'connector.dropbox.ada@example.com.refresh': 'r',
    'connector.dropbox.ada@example.com.client': '{"id":"abc"}',
  })
})

test('the browser comes back from Google once, and only to the sign-in that waits', async (t) => {
  const { services, asked, opened } = await setUp(t, tokens)
  services.reachedAt('http://localhost:9')
  for (const [file, line] of [
    [' ', 'Drop your client’s file first.'],
    ['{}', 'That isn’t a Google client file. Download it again from the console’s Clients page.'],
    [
      '{"client_id":"c"}',
      'That client file has no secret. Pick Desktop app when you make the client.',
    ],
  ] as const) {
    await assert.rejects(services.connect('google', { keys: [file] }), { line, status: 400 })
  }
  await services.connect('google', { keys: [GOOGLE_CLIENT] })
  const query = Object.fromEntries(opened[0]?.searchParams ?? [])
  assert.equal(query.redirect_uri, 'http://localhost:9/services/callback')
  assert.equal(query.scope?.split(' ').length, 7)

  const { state } = query
  const ends = await Promise.all([
    services.callback({ code: 'x' }),
    services.callback({ code: 'x', state: 'nope' }),
    services.callback({ code: 'x', state }),
    services.callback({ code: 'x', state }),
  ])
  assert.deepEqual(ends, [
    { done: 'stale' },
    { done: 'stale' },
    { done: 'connected', name: 'Google' },
    { done: 'stale' },
  ])
  assert.equal(asked.length, 1)
  assert.equal(asked[0]?.client_secret, 's')
})

test('a person who says no in the browser leaves the service unfinished', async (t) => {
  const { services, entry, opened } = await setUp(t, tokens)
  await services.connect('google', { keys: [GOOGLE_CLIENT] })
  const state = opened[0]?.searchParams.get('state') ?? ''
  assert.deepEqual(await services.callback({ state }), { done: 'refused', name: 'Google' })
  assert.equal((await entry('google'))?.unfinished, true)
})

for (const [why, polls, waits, state] of [
  [
    'waits on, slower when asked to, whatever fails on the way',
    [
      undefined,
      error('authorization_pending'),
      error('slow_down'),
      error('slow_down'),
      new Response('', { status: 503 }),
      tokens(),
    ],
    [5, 5, 5, 10, 15, 15],
    'connected',
  ],
  ['ends when the person refuses', [error('access_denied')], [5], 'not_connected'],
] as const) {
  test(`a device sign-in ${why}`, async (t) => {
    const slept: number[] = []
    const { services, entry, opened, keychain } = await setUp(t, (_, n) => polls[n - 1], {
      sleep: async (ms) => void slept.push(ms / 1000),
    })
    const list = await services.connect('microsoft', { key: 'abc' })
    assert.equal(list.find(({ id }) => id === 'microsoft')?.code, 'ABCD')
    assert.equal(opened[0]?.href, 'https://microsoft.com/link')
    await services.settled()
    assert.deepEqual(slept, waits)
    assert.equal((await entry('microsoft'))?.state, state)
    assert.equal(Object.keys(keychain.all()).length, state === 'connected' ? 3 : 0)
  })
}

test('a second device code replaces the first, whose tokens connect nothing', async (t) => {
  const wakes: (() => void)[] = []
  const { services, asked } = await setUp(t, tokens, {
    sleep: () => new Promise((wake) => wakes.push(wake)),
  })
  await services.connect('microsoft', { key: 'abc' })
  await services.connect('microsoft', { key: 'def' })
  for (const wake of wakes) wake()
  await services.settled()
  assert.deepEqual(
    asked.map((form) => form.client_id),
    ['def'],
  )
})

const NO_ANSWER = 'Dropbox didn’t answer.'

for (const [why, answer, outcome] of [
  ['gives a new key', tokens, { key: 'a' }],
  ['refuses', () => error('invalid_grant'), { key: undefined, failed: true }],
  ['is busy', () => error('temporarily_unavailable'), { key: NO_ANSWER }],
  ['isn’t reached', () => undefined, { key: NO_ANSWER }],
] as const) {
  test(`a key is renewed: the service ${why}`, async (t) => {
    const { services, asked } = await setUp(t, answer, {
      rows: [{ connector: 'dropbox', via: 'oauth', expires: NOW }],
      keys: { 'dropbox.dropbox': 'old', 'dropbox.dropbox.refresh': 'r' },
      env: { DROPBOX_CLIENT_ID: ' abc ' },
    })
    const key = await services.keyOf('dropbox').catch(({ line }) => line)
    const failed = services.accounts('dropbox')[0]?.failed
    assert.deepEqual({ key, failed }, { failed: undefined, ...outcome })
    assert.deepEqual(asked, [{ grant_type: 'refresh_token', refresh_token: 'r', client_id: 'abc' }])
  })
}
