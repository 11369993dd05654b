import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { codingHelpers } from '../coding-helpers.ts'
import { fakeHelper } from '../fake.ts'
import type { HelperDriver } from '../types.ts'

/** A computer of its own: the person’s home folder, with a PATH that begins there. */
function computer(t: TestContext, drivers?: Record<string, HelperDriver>) {
  const home = mkdtempSync(join(tmpdir(), 'catalogue-'))
  const before = process.env.HOME
  process.env.HOME = home
  const helpers = codingHelpers({
    home: join(home, 'app'),
    env: { PATH: `${join(home, 'path')}:/usr/bin:/bin` },
    drivers,
  })
  t.after(() => {
    process.env.HOME = before
    helpers.stop()
    rmSync(home, { recursive: true, maxRetries: 5 })
  })
  /** A program that notes its starts. */
  function put(path: string, version: string) {
    const bin = join(home, path)
    mkdirSync(dirname(bin), { recursive: true })
    writeFileSync(bin, `#!/bin/sh\necho "$@" >> ${home}/starts\necho "v${version} (a build)"\n`, {
      mode: 0o755,
    })
    return bin
  }
  return { helpers, put, starts: () => readFileSync(join(home, 'starts'), 'utf8') }
}

test('a helper is found on the PATH first, then in its newest place', async (t) => {
  const { helpers, put, starts } = computer(t)
  const look = () => helpers.detect('opencode')
  assert.deepEqual(await look(), { state: 'not_installed' })

  put('.nvm/versions/node/v9.11.2/bin/opencode', '0.9')
  const newest = put('.nvm/versions/node/v22.1.0/bin/opencode', '1.2.3')
  assert.deepEqual(await look(), { state: 'not_installed' })
  helpers.forget('opencode')
  const detection = { state: 'installed', bin: newest, version: '1.2.3' }
  assert.deepEqual(await Promise.all([look(), look()]), [detection, detection])
  assert.equal(starts(), '--version\n')

  const bin = put('path/opencode', '2.0')
  helpers.forget('opencode')
  assert.deepEqual(await look(), { state: 'installed', bin, version: '2.0' })
  assert.deepEqual(await helpers.detect('constructor'), { state: 'not_installed' })
})

test('a driven helper is looked for by its driver, whose failure finds nothing', async (t) => {
  const { driver } = fakeHelper([])
  const codex = fakeHelper([], 'codex').driver
  const { helpers, put } = computer(t, {
    'claude-code': {
      ...driver,
      detect: async () => ({ state: 'ready', bin: claude, how: 'a plan' }),
    },
    codex: { ...codex, detect: () => Promise.reject(new Error('no such thing')) },
  })
  const claude = put('claude', '2.1.294')
  assert.deepEqual(await helpers.detect('claude-code'), {
    state: 'ready',
    bin: claude,
    how: 'a plan',
    version: '2.1.294',
  })
  assert.deepEqual(await helpers.detect('codex'), { state: 'not_installed' })
})

test('the models of a Claude Code that names some of them', async (t) => {
  const { driver } = fakeHelper([])
  const everything = await driver.takes()
  const someModels = { ...everything, models: [{ cli: 'sun' }, { cli: 'new-star' }] }
  const model = (id: string) => ({ id: `${id}-1`, name: `The ${id}`, cli: `${id}-full`, alias: id })
  const MODELS = [
    { ...model('sun'), line: 'Warm', efforts: [] },
    { ...model('moon'), line: 'Cool', efforts: [] },
  ]
  const { helpers } = computer(t, {
    'claude-code': {
      ...driver,
      MODELS,
      takesNow: (bin) => (bin === '/new' ? someModels : everything),
    },
  })
  const lines = (bin?: string) => {
    const { live, models } = helpers.modelsNow('claude-code', bin)
    return [live, ...models.map(({ name, line }) => `${name}: ${line}`)]
  }
  assert.deepEqual(lines(), [false, 'The sun: Warm', 'The moon: Cool'])
  assert.deepEqual(lines('/new'), [
    true,
    'The sun: Warm',
    'The moon: Cool · The moon by its full name',
    'New Star: undefined',
  ])
})
