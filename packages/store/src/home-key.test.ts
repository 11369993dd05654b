import assert from 'node:assert/strict'
import { execFile } from 'node:child_process'
import { mkdirSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { test } from 'node:test'
import { promisify } from 'node:util'
import { appKeyFile, handHomeKey, ownKeyFile } from './home-key.ts'
import { scratchFolder } from './scratch-folder.ts'

const KEY = 'k'.repeat(32)

for (const [platform, env, file] of [
  ['linux', { XDG_CONFIG_HOME: '/settings' }, '/settings/thetessary/secrets-key'],
  ['linux', { XDG_CONFIG_HOME: 'relative' }, '/p/.config/thetessary/secrets-key'],
  ['win32', { APPDATA: '/p/Roaming' }, '/p/Roaming/thetessary/secrets-key'],
  ['win32', {}, '/p/AppData/Roaming/thetessary/secrets-key'],
] as const) {
  test(`our own key on ${platform} with ${JSON.stringify(env)}`, () => {
    assert.equal(ownKeyFile({ platform, env, user: '/p' }), file)
  })
}

const refusal = (why: string) => `This device keeps no secrets: their key ${why}.`
const APPS = 'The Tessary’s app keeps this home’s keys: open it there.'

for (const [name, prepare, handed] of [
  ['given by hand', ({ env }) => Object.assign(env, { TESSARY_SECRETS_KEY: 'own' }), 'own'],
  ['kept by the app', ({ apps }) => writeFileSync(apps, 'sealed'), APPS],
  ['kept by the app on a drive that is away', ({ apps }) => symlinkSync('/gone', apps), APPS],
  ['made before', ({ own }) => writeFileSync(own, `${KEY}\n`), KEY],
  [
    'made before, behind a link',
    ({ own }) => {
      writeFileSync(`${own}-there`, KEY)
      symlinkSync(`${own}-there`, own)
    },
    KEY,
  ],
  [
    'behind a link that leads nowhere',
    ({ own }) => symlinkSync('/gone', own),
    refusal('couldn’t be read or made (ENOENT)'),
  ],
  [
    'cut off',
    ({ own }) => writeFileSync(own, KEY.slice(1)),
    refusal('is shorter than 32 characters'),
  ],
  ['a folder', ({ own }) => mkdirSync(own), refusal('couldn’t be read or made (EISDIR)')],
] as [string, (at: { own: string; apps: string; env: NodeJS.ProcessEnv }) => void, string][]) {
  test(`a home’s key that is ${name}`, (t) => {
    const home = scratchFolder(t)
    const env: NodeJS.ProcessEnv = { XDG_CONFIG_HOME: join(home, 'settings') }
    const here = { platform: 'linux', env }
    const own = ownKeyFile(here)
    mkdirSync(dirname(own), { recursive: true })
    prepare({ own, apps: appKeyFile(home), env })
    handHomeKey(home, here)
    const reason = env.TESSARY_SECRETS_REFUSED?.split('\n')[0]
    assert.equal(env.TESSARY_SECRETS_KEY ?? reason, handed)
  })
}

test('a key is made once, also by starts at the same time', async (t) => {
  const home = scratchFolder(t)
  const env = { PATH: process.env.PATH, XDG_CONFIG_HOME: home }
  const script = `
    const { handHomeKey } = await import(${JSON.stringify(new URL('home-key.ts', import.meta.url))})
    handHomeKey('/none', { platform: 'linux' })
    console.log(process.env.TESSARY_SECRETS_KEY)`
  const start = () =>
    promisify(execFile)(process.execPath, ['--input-type=module', '-e', script], { env })
  const keys = await Promise.all(Array.from({ length: 6 }, start))

  const own = ownKeyFile({ platform: 'linux', env })
  assert.deepEqual([...new Set(keys.map(({ stdout }) => stdout))], [readFileSync(own, 'utf8')])
  assert.match(readFileSync(own, 'utf8'), /^[\w+/]{43}=\n$/)
  assert.deepEqual(
    [statSync(own).mode & 0o777, statSync(dirname(own)).mode & 0o777],
    [0o600, 0o700],
  )
})
