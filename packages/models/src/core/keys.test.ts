import assert from 'node:assert/strict'
import { test } from 'node:test'
import { accountOf, envName, keyStore } from './keys.ts'
import { memoryKeychain } from './memory-keychain.ts'

test('the environment’s key goes first, until it is removed', async () => {
  const keychain = memoryKeychain({ 'provider.my-server': 'kept' })
  const env = { MY_SERVER_API_KEY: '' }
  const keys = keyStore({ keychain, env })
  const keyAndSource = async () => [await keys.get('my-server'), await keys.source('my-server')]

  assert.deepEqual(await keyAndSource(), ['kept', 'keychain'])
  env.MY_SERVER_API_KEY = 'given'
  assert.deepEqual(await keyAndSource(), ['given', 'env'])
  await keys.remove('my-server')
  assert.deepEqual(await keyAndSource(), [undefined, undefined])
  assert.deepEqual(keychain.all(), {})
  await keys.set('my-server', 'new')
  assert.deepEqual(await keyAndSource(), ['given', 'env'])
  assert.deepEqual(keychain.all(), { 'provider.my-server': 'new' })
  assert.deepEqual(
    [accountOf('connector', 'git hub'), envName('git.hub 2')],
    ['connector.git hub', 'GIT_HUB_2_API_KEY'],
  )
})

test('a keychain that can’t be read gives no key, says so, and is asked again', async () => {
  const keychain = memoryKeychain({ 'connector.slack': 'kept' })
  let locked = true
  let reads = 0
  const keys = keyStore({
    owner: 'connector',
    env: {},
    keychain: {
      ...keychain,
      async get(account) {
        reads++
        if (locked) throw new Error('locked')
        return keychain.get(account)
      },
      async set() {
        throw new Error('locked')
      },
    },
  })
  assert.equal(await keys.get('slack'), undefined)
  await assert.rejects(keys.source('slack'), /locked/)
  await assert.rejects(keys.set('slack', 'new'), /locked/)
  locked = false
  assert.equal(await keys.get('slack'), 'kept')
  assert.equal(await keys.source('slack'), 'keychain')
  assert.equal(reads, 3)
})

test('a key set while the keychain still answers is the one that stays', async () => {
  const { promise, resolve } = Promise.withResolvers<string>()
  const keys = keyStore({ env: {}, keychain: { ...memoryKeychain(), get: () => promise } })
  const reading = keys.get('openai')
  await keys.set('openai', 'new')
  resolve('old')
  assert.equal(await reading, 'new')
  assert.equal(await keys.get('openai'), 'new')
})
