import assert from 'node:assert/strict'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import type { HelperDetection, HelperDriver, HelperTakes, TakenModel } from '#packages/helpers'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { platformWords } from '#packages/os'
import { detectAll, detected } from './detection.ts'
import { defaultModel, modelsOf } from './models.ts'

const APP = join(import.meta.dirname, '../..')

/** A helper that is found as `look` says at each look, and takes the models given. */
function playedHelper(
  look: () => HelperDetection | Promise<HelperDetection>,
  takes: Partial<HelperTakes> = {},
): HelperDriver {
  const { driver } = fakeHelper([])
  const table = ['sun', 'moon'].map((name, at) => ({
    id: `${name}-1`,
    cli: `fake-${name}-1`,
    alias: name,
    name: `The ${name}`,
    line: '',
    efforts: ['low'],
    usual: at === 0,
  }))
  const everything = driver.takes()
  return {
    ...driver,
    MODELS: table,
    detect: async () => look(),
    takes: async () => ({ ...(await everything), known: true, ...takes }),
  }
}

async function started(t: TestContext, driver: HelperDriver, home?: string) {
  const codex = playedHelper(() => ({ state: 'not_installed' }))
  const drivers = { 'claude-code': driver, codex }
  // Else choosing a worker would look at them too.
  const helpers = { list: () => [], detect: async () => 'not_installed' as const }
  const app = await testApp(t, APP, { drivers, helpers, home })
  return { ...app, here: <T>(work: () => T) => inEngine(app.e, work) }
}

test('the log tells where a helper is, once for each change', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'code-helpers-'))
  t.after(() => rmSync(home, { recursive: true }))
  let look: HelperDetection = { state: 'signed_out', bin: '/none/claude' }
  const driver = playedHelper(() => look, { models: [{ cli: 'moon' }, { cli: 'new' }] })
  const { e, here } = await started(t, driver, home)
  const lookAgain = () => here(() => detected({ fresh: true }))
  await lookAgain()
  await lookAgain()
  look = { state: 'ready', bin: '/none/claude' }
  await lookAgain()
  look = { state: 'not_installed' }
  await lookAgain()
  const log = readFileSync(join(e.store.paths.logs, 'engine.log'), 'utf8')
  assert.deepEqual(
    log.split('\n').flatMap((line) => line.split(' code: ')[1] ?? []),
    [
      'Claude Code found at /none/claude, signed out, 2 models',
      'Claude Code found at /none/claude, signed in, 2 models',
      `Claude Code isn’t on this ${platformWords().computer} any more`,
    ],
  )
})

test('what was known of the helpers shows while they are looked for again', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'code-helpers-'))
  t.after(() => rmSync(home, { recursive: true }))
  const first = await started(
    t,
    playedHelper(() => ({ state: 'ready', bin: '/b' })),
    home,
  )
  await first.here(detectAll)
  first.e.close()

  let looks = 0
  const { promise: answer, resolve: letAnswer } = Promise.withResolvers<HelperDetection>()
  const slow = playedHelper(() => {
    looks++
    return answer
  })
  const { here } = await started(t, slow, home)
  const stateIn = async (list: ReturnType<typeof detected>) => (await list)[0]?.state
  assert.equal(await stateIn(here(() => detected())), 'ready')
  const fresh = [1, 2].map(() => stateIn(here(() => detected({ fresh: true }))))
  letAnswer({ state: 'signed_out', bin: '/b' })
  assert.deepEqual(await Promise.all(fresh), ['signed_out', 'signed_out'])
  assert.equal(await stateIn(here(() => detected())), 'signed_out')
  assert.equal(looks, 1)
})

const sun = { id: 'sun-1', name: 'The sun', usual: true }
const moon = { id: 'moon-1', name: 'The moon' }
const star = { id: 'old-star', name: 'Old Star' }

for (const [what, models, all, expected] of [
  ['its own list, when the program names none', [], false, [sun, moon]],
  [
    'the names of the program after it',
    [{ cli: 'moon' }, { cli: 'old-star' }],
    false,
    [sun, moon, star],
  ],
  [
    'the program’s whole list alone',
    [{ cli: 'old-star' }, { cli: 'fake-moon-1' }],
    true,
    [star, moon],
  ],
] as [string, TakenModel[], boolean, object[]][]) {
  test(`a helper’s models: ${what}`, async (t) => {
    const driver = playedHelper(() => ({ state: 'ready', bin: '/b' }), { models, all })
    const { here } = await started(t, driver)
    await here(detectAll)
    assert.deepEqual(
      here(() => modelsOf('claude-code')),
      expected,
    )
    assert.equal(
      here(() => defaultModel('claude-code')),
      all ? 'old-star' : 'sun-1',
    )
  })
}
