import assert from 'node:assert/strict'
import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { test } from 'node:test'
import { handHomeKey, SECRETS_KEY, SECRETS_REFUSED, sealedSecrets } from '#packages/store/light.ts'
import { scratchHome } from '../scratch-home.ts'
import { keyring } from './keyring.ts'
import { openShell } from './open-shell.ts'
import { until } from './until.ts'

test('a home that was begun without the app keeps its keys in it, and from then on needs the app', async (t) => {
  const home = scratchHome()
  mkdirSync(home, { recursive: true })
  const startWithoutApp = () => {
    const env: NodeJS.ProcessEnv = { XDG_CONFIG_HOME: dirname(home) }
    handHomeKey(home, { env, platform: 'linux' })
    return env
  }
  const { [SECRETS_KEY]: key = '' } = startWithoutApp()
  await sealedSecrets(join(home, 'secrets.sealed'), key).set('provider.a', 'sk-1')

  await openShell(t, { TESSARY_PROFILE: home })
  // The engine moves what is its own into files that the shell seals.
  const file = join(home, 'secrets', 'provider.a.sealed')
  await until(() => existsSync(file))
  assert.equal(await keyring().open(readFileSync(file, 'utf8').trim()), 'sk-1')
  assert.match(startWithoutApp()[SECRETS_REFUSED] ?? '', /open it there/)
})
