import assert from 'node:assert/strict'
import { test } from 'node:test'
import { TessaryError } from '#packages/contracts'
import { SealedElsewhere } from '#packages/store'
import { definition, offer, registryWith } from './fixtures/registry.ts'
import type { CheckAnswer } from './types.ts'

const unchecked = async (): Promise<CheckAnswer> => {
  throw new Error('a found key is not checked')
}

test('a key that is there connects its provider, until it is gone', async () => {
  const cloud = definition('cloud', { check: unchecked, offers: async () => [offer('big')] })
  const { providers, library, env, clock } = registryWith([cloud])
  const states = async (force?: boolean) => {
    await providers.look(force)
    return providers.conns().map(({ id, state, listed }) => [id, state, listed])
  }

  assert.deepEqual(await states(), [])
  env.CLOUD_API_KEY = 'given'
  assert.deepEqual(await states(), [], 'a look a minute is enough')
  clock.now += 60_000
  assert.deepEqual(await states(), [['cloud', 'connected', 1]])
  const [row] = providers.conns()
  assert.ok(row)
  const { model } = library.add(row, offer('big'))
  assert.equal(library.get(model.id)?.gone, false)

  delete env.CLOUD_API_KEY
  assert.deepEqual(await states(true), [])
  assert.equal(library.get(model.id)?.gone, true)

  env.CLOUD_API_KEY = 'given'
  await states(true)
  await providers.remove('cloud')
  assert.deepEqual(await states(true), [['cloud', 'off', 1]], 'no look turns it on again')
  assert.deepEqual(await providers.list(), [])
})

test('a locked keychain says nothing about the keys', async () => {
  const { providers, keychain, again } = registryWith([definition('cloud')])
  await providers.connect('cloud', { key: 'typed' })
  keychain.get = async () => {
    throw new Error('locked')
  }
  const next = again()
  await next.look(true)
  assert.equal(next.get('cloud')?.state, 'connected')
})

test('a key that was sealed on another computer is to be pasted again', async () => {
  const { providers, keychain, again } = registryWith([definition('cloud')])
  await providers.connect('cloud', { key: 'typed' })
  const { get } = keychain
  keychain.get = async () => {
    throw new SealedElsewhere('another key')
  }
  const next = again()
  await next.look(true)
  const { state, error } = next.get('cloud') ?? {}
  assert.deepEqual(
    { state, error },
    { state: 'failed', error: 'Its key is from another computer. Paste it again.' },
  )
  await assert.rejects(next.key('cloud'), { line: 'The CLOUD key is from another computer.' })
  keychain.get = get
  await next.look(true)
  assert.equal(next.get('cloud')?.state, 'connected')
})

test('programs come and go with what their check says', async () => {
  let answer: () => CheckAnswer = () => ({ money: { kind: 'none' }, version: '1', listed: 3 })
  const tool = definition('tool', { kind: 'mac', tier: 'free', check: async () => answer() })
  const { providers } = registryWith([tool])
  const fails = (status: number) => () => {
    throw new TessaryError('No luck.', { status })
  }
  const works = answer
  for (const [said, state, error, why] of [
    [fails(404), undefined, undefined, 'it isn’t here'],
    [fails(401), 'failed', 'No luck.', 'it is here but signed out'],
    [works, 'connected', undefined, 'it answers'],
    [fails(500), 'failed', 'No luck.', 'it broke'],
    [works, 'connected', undefined, 'it answers again'],
    [fails(404), undefined, undefined, 'it was taken off'],
  ] as const) {
    answer = said
    await providers.look(true)
    const row = providers.get('tool')
    assert.deepEqual({ state: row?.state, error: row?.error }, { state, error }, why)
  }
})

test('a plan that signs in is lit, whoever saw its list before', async () => {
  let signedIn = false
  const check = async (): Promise<CheckAnswer> => {
    if (!signedIn) throw new TessaryError('Signed out.', { status: 401 })
    return { money: { kind: 'none' } }
  }
  const offers = async () => [offer('big')]
  const { providers } = registryWith([definition('plan', { kind: 'plan', check, offers })])
  await providers.look()
  await providers.offers('plan')
  signedIn = true
  await providers.look(true)
  assert.equal(providers.get('plan')?.listed, 1)
})

test('what the person decides during a look holds', async () => {
  const { promise, resolve } = Promise.withResolvers<CheckAnswer>()
  let checks = 0
  const check = async () => (checks++ === 0 ? { money: { kind: 'none' as const } } : promise)
  const { providers } = registryWith([definition('tool', { kind: 'mac', tier: 'free', check })])
  await providers.look()
  const look = providers.look(true)
  await new Promise(setImmediate)
  await providers.remove('tool')
  resolve({ money: { kind: 'none' } })
  await look
  assert.equal(providers.get('tool')?.state, 'off')
})

test('a look doesn’t wait for a slow program, and tells once it is there', async () => {
  const { promise, resolve } = Promise.withResolvers<CheckAnswer>()
  const offers = async () => [offer('system')]
  const built = definition('built', { kind: 'mac', slow: true, check: () => promise, offers })
  const { providers, changes } = registryWith([built])
  await providers.look()
  await providers.listed()
  assert.deepEqual([providers.conns(), changes()], [[], 0])
  resolve({ money: { kind: 'none' } })
  await new Promise(setImmediate)
  assert.deepEqual([providers.get('built')?.listed, changes()], [1, 1])
})

test('a look waits for the lists of words alone', async () => {
  const { promise, resolve } = Promise.withResolvers<void>()
  const offers = async () => {
    await promise
    return [offer('painter')]
  }
  const studio = definition('studio', { makes: ['image'], offers })
  const { providers, env, changes } = registryWith([studio])
  env.STUDIO_API_KEY = 'given'
  await providers.look()
  assert.equal(providers.get('studio')?.listed, undefined)
  await providers.listed('text')
  const before = changes()
  resolve()
  await providers.listed('image')
  assert.equal(providers.get('studio')?.listed, 1)
  assert.equal(changes(), before + 1)
})
