import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testApp } from '#packages/engine/test-app.ts'
import { keyStore, memoryKeychain } from '#packages/models'
import { NEW } from './account-id.ts'
import { accounts } from './accounts.ts'

test('whose account a sign-in is for', async (t) => {
  const { e } = await testApp(t)
  const keychain = memoryKeychain()
  const work: Promise<unknown>[] = []
  const vault = keyStore({ keychain, owner: 'connector', env: {} })
  const all = accounts(e, vault, (started) => void work.push(started))

  assert.equal(all.accountFor('linear', NEW, {}), 'linear', 'a check that names nobody')
  assert.equal(all.accountFor('linear', 'ada', {}), 'ada', 'the one that is connected again')

  const keys = { key: { token: 'k', site: 's' }, refresh: 'r' }
  await all.keepKeys('linear', 'ada', keys, () => true)
  const { since } = all.putAccount('linear', 'ada', { via: 'oauth', who: 'Ada', failed: true })
  assert.equal(all.accountFor('linear', NEW, { account: 'ada@a.test', who: 'Ada' }), 'ada@a.test')
  await Promise.all(work)
  const [row, ...more] = all.rows('linear')
  assert.deepEqual(
    { account: row?.account, moving: row?.moving, more },
    { account: 'ada@a.test', moving: undefined, more: [] },
  )
  assert.ok(row)
  assert.deepEqual(await all.keysOf(row), { key: { token: 'k', site: 's' }, refresh: 'r' })
  assert.equal(Object.keys(keychain.all()).length, 2)

  const again = all.putAccount('linear', 'ada@a.test', { via: 'token' })
  assert.deepEqual(
    { since: again.since, failed: again.failed, who: again.who },
    { since, failed: undefined, who: undefined },
  )
})

test('two workspaces whose names leave the same id are two accounts', async (t) => {
  const { e } = await testApp(t)
  const vault = keyStore({ keychain: memoryKeychain(), owner: 'connector', env: {} })
  const all = accounts(e, vault, () => {})
  const connect = (slot: string, who: string) => {
    const account = all.accountFor('notion', slot, { who })
    all.putAccount('notion', account, { via: 'token', who })
    return account
  }
  const tokyo = connect(NEW, 'Acme 東京')
  const osaka = connect(NEW, 'Acme 大阪')
  assert.notEqual(osaka, tokyo)
  assert.deepEqual(
    [connect(NEW, 'ACME, 東京'), connect(NEW, 'Acme 大阪'), connect(tokyo, 'Acme 京都')],
    [tokyo, osaka, tokyo],
  )
})

test('two accounts whose owners have one name are two', async (t) => {
  const { e } = await testApp(t)
  const vault = keyStore({ keychain: memoryKeychain(), owner: 'connector', env: {} })
  const all = accounts(e, vault, () => {})
  for (const account of ['ada@work.test', 'ada@home.test']) {
    const id = all.accountFor('figma', NEW, { account, who: 'Ada' })
    all.putAccount('figma', id, { via: 'token', who: 'Ada' })
  }
  assert.deepEqual(
    all.rows('figma').map(({ account }) => account),
    ['ada@work.test', 'ada@home.test'],
  )
})

test('a key that looks like a record is kept as the text it is', async (t) => {
  const { e } = await testApp(t)
  const vault = keyStore({ keychain: memoryKeychain(), owner: 'connector', env: {} })
  const all = accounts(e, vault, () => {})
  const row = all.putAccount('linear', 'ada', { via: 'token' })
  await all.keepKeys('linear', 'ada', { key: { token: '{"type":"service"}' } }, () => true)
  assert.deepEqual((await all.keysOf(row)).key, { token: '{"type":"service"}' })
})
