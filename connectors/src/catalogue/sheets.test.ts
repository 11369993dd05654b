import assert from 'node:assert/strict'
import { test } from 'node:test'
import { platformWords } from '#packages/os'
import { signInPrograms } from '../../../tests/fakes/sign-in-programs.ts'
import { addProgramServices, testServices } from '../accounts/test-services.ts'

const { computer } = platformWords()

test('the sheets of programs say how these stand now', async (t) => {
  const programs = signInPrograms(t)
  const { services } = await testServices(t, programs.seams)
  addProgramServices(services)
  const sheet = async (service: string) => {
    const [way] = await services.ways(service)
    const [first] = way?.steps ?? []
    return { start: way?.start, accounts: way?.accounts, first: first?.text }
  }

  assert.equal((await sheet('github')).start, 'Sign in to gh')
  assert.equal((await sheet('google')).start, 'Sign in')

  programs.holds('gog', 'ada@gmail.com', 'bob@gmail.com')
  await services.connect('google', { account: 'bob@gmail.com' })
  assert.deepEqual(await sheet('google'), {
    start: 'Use this account',
    accounts: [
      { email: 'ada@gmail.com', client: 'default' },
      { email: 'bob@gmail.com', client: 'default', on: true },
    ],
    first: `gog is on this ${computer} and signed in to 2 Google accounts. Pick the one the Tessary uses, and press **Use gog**.`,
  })
  programs.holds('gog', 'ada@gmail.com')
  assert.match((await sheet('google')).first ?? '', /signed in to Google as \*\*ada@gmail\.com/)
})

test('without its program a way isn’t ready', async (t) => {
  const exec = async () => ({ code: 127, out: '', err: 'ENOENT' })
  const { services } = await testServices(t, { exec })
  addProgramServices(services)
  const [gh, gog] = [...(await services.ways('github')), ...(await services.ways('google'))]
  assert.deepEqual(
    { ready: gh?.ready, why: gh?.why },
    { ready: false, why: `gh isn’t on this ${computer}.` },
  )
  assert.deepEqual(
    { ready: gog?.ready, why: gog?.why, again: gog?.again },
    { ready: false, why: `gog isn’t on this ${computer}.`, again: 'Look again' },
  )
})

test('what a sheet shows of a pasted key’s way, and in short', async (t) => {
  const { services } = await testServices(t)
  const [way] = await services.ways('linear')
  assert.deepEqual([way?.ready, Object.hasOwn(way ?? {}, 'env')], [true, false])
  const how = services.howTo('atlassian')
  assert.equal(how.kind === 'key' && how.page, 'id.atlassian.com')
  assert.deepEqual(how.kind === 'key' && how.fields.map(({ label }) => label), [
    ...['Your API token', 'Your email', 'Your site'],
  ])
  assert.equal('page' in services.howTo('bucket'), false, 'a way that opens no page names none')
  assert.deepEqual(services.howTo('microsoft'), {
    kind: 'browser',
    button: 'Get a code',
    minutes: 6,
    page: 'entra.microsoft.com',
  })
})
