import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { platformWords } from '#packages/os'
import { signInPrograms } from '../../../tests/fakes/sign-in-programs.ts'
import { addProgramServices, testServices } from '../accounts/test-services.ts'
import type { AccountRow, Seams, ServiceEntry } from '../types.ts'

const { computer } = platformWords()
const CLIENT_FILE = '{"installed":{"client_id":"c","client_secret":"s"}}'

async function setUp(
  t: TestContext,
  { rows, ...seams }: Seams & { rows?: Partial<AccountRow>[] } = {},
) {
  const programs = signInPrograms(t)
  const { services, entry } = await testServices(t, { ...programs.seams, rows, ...seams })
  addProgramServices(services)

  /** Waits until the list shows it: programs take their time. */
  async function shown(service: string, isThere: (entry: ServiceEntry) => unknown) {
    for (let tries = 0; tries < 500; tries++) {
      const current = await entry(service)
      if (current && isThere(current)) return current
      await wait(20)
    }
    return assert.fail('it never came')
  }
  return { services, entry, programs, shown }
}

test('GitHub is connected through gh, which signs in first where it must', async (t) => {
  const { services, entry, programs, shown } = await setUp(t)
  await services.connect('github', {})
  const { state, url } = await shown('github', ({ code }) => code === 'ABCD-1234')
  assert.deepEqual({ state, url }, { state: 'waiting', url: 'https://github.com/login/device' })

  programs.holds('gh', 'ada')
  programs.ends('gh')
  await services.settled()
  assert.deepEqual(services.accountIds('github'), ['ada'])
  assert.equal((await entry('github'))?.who, '@ada')

  programs.holds('gh', 'bob')
  await services.connect('github', {})
  assert.deepEqual(services.accountIds('github'), ['bob'], 'gh holds one sign-in at a time')
})

test('without gh GitHub asks for it', async (t) => {
  const exec = async () => ({ code: 127, out: '', err: 'ENOENT' })
  const { services } = await setUp(t, { exec })
  await assert.rejects(services.connect('github', {}), {
    line: `gh isn’t on this ${computer}.`,
    fix: 'Install it, or paste a token instead.',
  })
})

test('Google is connected as the account that gog has, or gets', async (t) => {
  const { services, entry, programs, shown } = await setUp(t)
  await assert.rejects(services.connect('google', { keys: ['', ''] }), {
    line: 'Give your Google address first.',
  })
  for (const address of ['ada', '--help@x.org', 'ada@gmail', 'ada@x.org y']) {
    await assert.rejects(services.connect('google', { keys: [address] }), /That isn’t an address/)
  }
  await assert.rejects(services.connect('google', { keys: ['{}', 'Ada@gmail.com'] }), {
    line: 'That isn’t a Google client file. Download it again from the console’s Clients page.',
  })

  await services.connect('google', { keys: [CLIENT_FILE, 'Ada@gmail.com'] })
  assert.equal(programs.client(), CLIENT_FILE)
  const { url } = await shown('google', (google) => google.url)
  assert.equal(url, 'https://accounts.google.com/auth?for=Ada@gmail.com')
  programs.holds('gog', 'Ada@gmail.com', 'bob@gmail.com')
  programs.ends('gog')
  await services.settled()
  const { accounts = [] } = (await entry('google')) ?? {}
  assert.deepEqual(
    accounts.map(({ id, seen }) => ({ id, seen })),
    [{ id: 'ada@gmail.com', seen: `Through gog on this ${computer} · Ada@gmail.com` }],
  )
  assert.equal(services.toolAccount('google'), 'Ada@gmail.com')

  await services.connect('google', { account: 'bob@gmail.com' })
  assert.deepEqual(services.accountIds('google'), ['ada@gmail.com', 'bob@gmail.com'])
})

const GOG_ACCOUNT = {
  connector: 'google',
  account: 'ada@gmail.com',
  via: 'cli',
  way: 'gog',
} as const

test('a sign-in through gog that fails says why, and can be stopped', async (t) => {
  const failed = { ...GOG_ACCOUNT, tool: 'ada@gmail.com', failed: true }
  const { services, entry, programs, shown } = await setUp(t, { rows: [failed] })
  programs.holds('gog', 'ada@gmail.com')
  await services.connect('google', { account: 'ada@gmail.com' })
  await shown('google', ({ again, url }) => again === 'ada@gmail.com' && url)
  programs.ends('gog', 'authorized as eve@gmail.com, expected ada@gmail.com')
  await services.settled()
  assert.equal(
    (await entry('google'))?.accounts[0]?.said,
    'You signed in as eve@gmail.com in the browser, not as ada@gmail.com.',
  )

  await services.connect('google', { account: 'ada@gmail.com' })
  await services.cancel('google')
  await services.settled()
  assert.equal((await entry('google'))?.state, 'connected')
})

test('a gog that fails leaves its accounts as they are', async (t) => {
  const { entry } = await setUp(t, {
    rows: [{ ...GOG_ACCOUNT, tool: 'ada@gmail.com' }],
    exec: async () => ({ code: 1, out: '', err: 'the keyring is locked' }),
  })
  assert.equal((await entry('google'))?.accounts[0]?.failed, undefined)
})
