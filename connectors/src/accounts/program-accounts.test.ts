import assert from 'node:assert/strict'
import { test } from 'node:test'
import { signInPrograms } from '../../../tests/fakes/sign-in-programs.ts'
import { addProgramServices, testServices } from './test-services.ts'

test('Google is taken on as gog has it, unless the person said no', async (t) => {
  const programs = signInPrograms(t)
  const { services, entry } = await testServices(t, programs.seams)
  addProgramServices(services)
  const startAgain = async () => {
    services.fromEnv()
    await services.started()
    return services.accounts('google').map(({ id, failed }) => ({ id, failed }))
  }
  programs.holds('gog', 'ada@gmail.com')
  assert.deepEqual(await startAgain(), [{ id: 'ada@gmail.com', failed: undefined }])
  programs.holds('gog', 'bob@gmail.com')
  assert.deepEqual(await startAgain(), [{ id: 'ada@gmail.com', failed: true }])

  await services.disconnect('google')
  assert.deepEqual(await startAgain(), [])
  await services.notNow('google')
  assert.deepEqual(await startAgain(), [])
  assert.equal((await entry('google'))?.state, 'not_now')
})

const GH = { connector: 'github', account: 'ada', via: 'cli', way: 'gh' } as const
const GOG = {
  connector: 'google',
  account: 'ada@gmail.com',
  tool: 'Ada@gmail.com',
  ...({ via: 'cli', way: 'gog' } as const),
}
const listOutput = (more: object) => ({
  out: JSON.stringify({ accounts: [{ email: 'Ada@gmail.com', ...more }] }),
})
const OFFLINE = 'dial tcp: lookup github.com: no such host'

for (const [why, row, said, expected] of [
  ['gh is signed in', GH, {}, {}],
  [
    'gh isn’t signed in',
    GH,
    { code: 1, err: 'You are not logged into any host.' },
    { failed: true },
  ],
  ['gh is offline', GH, { code: 1, err: OFFLINE }, { unreachable: true }],
  ['gh takes too long', GH, { code: 1 }, { unreachable: true }],
  ['gh is gone', GH, { code: 127, err: 'ENOENT' }, { failed: true }],
  ['gog has it', GOG, listOutput({ valid: true }), {}],
  [
    'Google refuses it',
    GOG,
    listOutput({ valid: false, error: 'invalid_grant' }),
    { failed: true },
  ],
  ['gog is offline', GOG, listOutput({ valid: false, error: OFFLINE }), { unreachable: true }],
  ['gog hasn’t got it', GOG, { out: '{"accounts":[]}' }, { failed: true }],
  ['gog fails', GOG, { code: 1, err: 'the keyring is locked' }, { unreachable: true }],
] as const) {
  test(`a look at an account that a program holds: ${why}`, async (t) => {
    const { services } = await testServices(t, {
      rows: [row],
      gog: 'gog',
      async exec(_, args) {
        // The list that Settings asks for isn’t the look.
        if (args.includes('--plain')) return { code: 0, out: 'Ada@gmail.com', err: '' }
        return { code: 0, out: '', err: '', ...said }
      },
    })
    addProgramServices(services)
    await services.lookAgain()
    const { failed, unreachable } = services.accounts(row.connector)[0] ?? {}
    assert.deepEqual(
      { failed, unreachable },
      { failed: undefined, unreachable: undefined, ...expected },
    )
  })
}
