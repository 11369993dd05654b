import assert from 'node:assert/strict'
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { AuthenticationState } from 'baileys'
import { loadWhatsapp } from './library.ts'

const KEY = Buffer.alloc(32, 7)

async function setUp(t: TestContext) {
  const dir = mkdtempSync(join(tmpdir(), 'whatsapp-'))
  t.after(() => rmSync(dir, { recursive: true }))
  const library = await loadWhatsapp()
  const open = async (key?: Uint8Array) => {
    const { state, save } = await library.sessionIn(dir, key)
    return { ...(state as AuthenticationState), save }
  }
  return { dir, open }
}

test('a session opens again, and lies sealed, for its owner alone', async (t) => {
  const { dir, open } = await setUp(t)
  const session = await open(KEY)
  await session.save()
  await session.keys.set({
    session: { '49@x/1:2': Buffer.from('ratchet') },
    'app-state-sync-key': { AAA: { keyData: Buffer.from('data') } },
    'device-list': { gone: ['0'] },
  })
  await session.keys.set({ 'device-list': { gone: null } })

  assert.deepEqual(readdirSync(dir), [
    'app-state-sync-key-AAA.json',
    'creds.json',
    'session-49@x__1-2.json',
  ])
  for (const name of readdirSync(dir)) {
    assert.equal(statSync(join(dir, name)).mode & 0o777, 0o600)
    assert.doesNotMatch(readFileSync(join(dir, name), 'latin1'), /Buffer|private/)
  }

  const again = await open(KEY)
  assert.deepEqual(again.creds.noiseKey, session.creds.noiseKey)
  assert.deepEqual(await again.keys.get('session', ['49@x/1:2', 'none']), {
    '49@x/1:2': Buffer.from('ratchet'),
    none: null,
  })
  const { AAA } = await again.keys.get('app-state-sync-key', ['AAA'])
  assert.deepEqual(Buffer.from(AAA?.keyData ?? []), Buffer.from('data'))
})

test('a session from before opens, and is sealed when it is saved next', async (t) => {
  const { dir, open } = await setUp(t)
  const before = await open()
  await before.save()
  assert.match(readFileSync(join(dir, 'creds.json'), 'utf8'), /^\{"noiseKey/)

  const session = await open(KEY)
  assert.deepEqual(session.creds.noiseKey, before.creds.noiseKey)
  await session.save()
  await assert.rejects(() => open(), /this device doesn’t have its key/)
  await assert.rejects(() => open(Buffer.alloc(32, 8)), /this device doesn’t have its key/)

  // Blank credentials in the place of those that can’t be read would unlink the phone.
  writeFileSync(join(dir, 'creds.json'), '{"noise')
  await assert.rejects(() => open(KEY))
})

test('no session is printed with its keys', async (t) => {
  await loadWhatsapp()
  const Record = createRequire(import.meta.resolve('libsignal'))('./src/session_record.js')
  const printed = t.mock.method(process.stdout, 'write', () => true)
  const session = Record.createEntry()
  session.indexInfo = { closed: -1 }
  new Record().closeSession(session)
  console.info('Something else')
  const lines = printed.mock.calls.map(({ arguments: [line] }) => String(line))
  printed.mock.restore()
  assert.deepEqual(
    lines.filter((line) => /session|else/i.test(line)),
    ['Something else\n'],
  )
})
