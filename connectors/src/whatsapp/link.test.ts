import assert from 'node:assert/strict'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { keyStore, memoryKeychain } from '#packages/models'
import { whatsappPhone } from '../../../tests/fakes/whatsapp-phone.ts'
import { whatsappLink } from './link.ts'

const NOW = 1_800_000_000_000
const SECOND = 1_000

/** A link to a phone that the test plays. */
async function setUp(t: TestContext) {
  const dir = mkdtempSync(join(tmpdir(), 'whatsapp-'))
  t.after(() => rmSync(dir, { recursive: true, force: true }))
  const keychain = memoryKeychain()
  const clock = { now: NOW }
  const waits: { ms: number; work(): unknown }[] = []
  const told: string[] = []
  const log: string[] = []
  const phone = whatsappPhone()
  const options = {
    dir,
    lib: phone.lib,
    picture: async (text: string) => `picture of ${text}`,
    vault: keyStore({ keychain, owner: 'connector', env: {} }),
    keepsSecrets: true,
    now: () => clock.now,
    after(ms: number, _what: string, work: () => unknown) {
      const wait = { ms, work }
      waits.push(wait)
      return () => void waits.splice(waits.indexOf(wait), 1)
    },
    log: (line: string) => void log.push(line),
  }
  const events = {
    qr: (picture: string) => void told.push(picture),
    open: (who: string, number?: string) => void told.push(`${who}, ${number}`),
    loggedOut: () => void told.push('logged out'),
  }
  return {
    dir,
    keychain,
    clock,
    told,
    log,
    phone,
    events,
    options,
    done: phone.done,
    hear: phone.tells,
    link: whatsappLink(options),
    /** Runs what waits; answers how long that was to wait. */
    async pass() {
      const due = waits.splice(0)
      await Promise.all(due.map(({ work }) => work()))
      return due.map(({ ms }) => ms)
    },
  }
}

const message = (id: string, more: object = {}, key: object = {}) => ({
  key: { id, remoteJid: '4915@s.whatsapp.net', ...key },
  messageTimestamp: NOW / SECOND,
  message: { conversation: id },
  ...more,
})

test('pairing, a lost connection, and the phone’s end of it', async (t) => {
  const { link, events, told, phone, hear, pass, keychain, dir } = await setUp(t)
  await link.start(events)
  await hear('connection.update', { qr: 'code' })
  await hear('creds.update', {})
  await hear('connection.update', { connection: 'open' })
  assert.deepEqual(told.splice(0), ['picture of code', 'Ada (+4915), +4915'])
  assert.deepEqual(Object.keys(keychain.all()), ['connector.whatsapp.session'])

  const waits: number[] = []
  for (let lost = 0; lost < 8; lost++) {
    await hear('connection.update', { connection: 'close' })
    waits.push(...(await pass()))
  }
  await hear('connection.update', { connection: 'open' })
  await hear('connection.update', { connection: 'close' })
  waits.push(...(await pass()))
  assert.deepEqual(
    waits.map((ms) => ms / SECOND),
    [1, 2, 4, 8, 16, 32, 60, 60, 1],
  )

  const { sockets } = phone
  const reason = { error: { output: { statusCode: 401 } } }
  await hear('connection.update', { connection: 'close', lastDisconnect: reason })
  assert.deepEqual(
    { told: told.at(-1), folder: existsSync(dir), paired: link.paired(), keys: keychain.all() },
    { told: 'logged out', folder: false, paired: false, keys: {} },
  )
  assert.deepEqual({ waits: await pass(), sockets: phone.sockets }, { waits: [], sockets })
})

test('a try that fails is not the last, and a stop is', async (t) => {
  const { link, events, options, phone, hear, pass, log, keychain } = await setUp(t)
  await link.start(events)
  await hear('creds.update', {})

  const get = keychain.get
  keychain.get = async () => {
    throw new Error('locked')
  }
  const later = whatsappLink({
    ...options,
    vault: keyStore({ keychain, owner: 'connector', env: {} }),
  })
  await assert.rejects(() => later.start(events), /locked/)
  assert.deepEqual(await pass(), [1_000])
  assert.deepEqual(await pass(), [2_000])
  assert.deepEqual(log, ['services: WhatsApp didn’t come back'])
  keychain.get = get
  assert.deepEqual(await pass(), [4_000])
  assert.equal(phone.sockets, 2)

  later.stop()
  await hear('connection.update', { connection: 'close' })
  assert.deepEqual({ waits: await pass(), paired: later.paired() }, { waits: [], paired: true })
})

test('which messages are kept, in whose words, and under whose number', async (t) => {
  const { link, events, hear, options } = await setUp(t)
  await link.start(events)
  const group = { remoteJid: 'team@g.us' }
  await hear('messages.upsert', {
    messages: [
      message('sticker', { message: { stickerMessage: {} } }),
      message('hidden', { message: { ephemeralMessage: { message: { conversation: 'Psst' } } } }),
      message('captioned', { message: { imageMessage: { caption: 'Look' } } }),
      message('reaction', { message: { reactionMessage: {} } }),
      message('status', {}, { remoteJid: 'status@broadcast' }),
      message('lid', {}, { remoteJid: '88@lid', remoteJidAlt: '4988:2@s.whatsapp.net' }),
      message('member', { pushName: 'Bo' }, { ...group, participant: '77@lid' }),
      message('unknown', {}, { ...group, participant: '99@lid' }),
      message('own', {}, { fromMe: true }),
    ],
  })
  await hear('messaging-history.set', {
    messages: [message('own', {}, { fromMe: true })],
    chats: [
      { id: 'team@g.us', name: 'Team' },
      { id: '88@lid', pnJid: '4988@s.whatsapp.net', name: 'Cy' },
    ],
  })
  await hear('chats.update', [{ id: 'team@g.us', name: 'New team' }, { id: '88@lid' }])

  const recent = link
    .recent(0)
    .map(({ id, text, from, phone, name }) => ({ id, text, from, phone, name }))
  const ada = '4915@s.whatsapp.net'
  const none = { phone: undefined, name: undefined }
  assert.deepEqual(recent, [
    { id: `${ada}/sticker`, text: 'Sent a sticker.', from: ada, ...none, phone: '+4915' },
    { id: `${ada}/hidden`, text: 'Psst', from: ada, ...none, phone: '+4915' },
    { id: `${ada}/captioned`, text: 'Look', from: ada, ...none, phone: '+4915' },
    {
      id: '4988@s.whatsapp.net/lid',
      text: 'lid',
      from: '4988@s.whatsapp.net',
      phone: '+4988',
      name: undefined,
    },
    {
      id: 'team@g.us/member',
      text: 'member',
      from: '4977@s.whatsapp.net',
      phone: '+4977',
      name: 'Bo',
    },
    { id: 'team@g.us/unknown', text: 'unknown', from: '99@lid', ...none },
    { id: `${ada}/own`, text: 'own', from: 'me', ...none },
  ])

  link.stop()
  const { nameOf } = whatsappLink(options)
  assert.deepEqual(
    { team: nameOf('team@g.us'), cy: nameOf('4988@s.whatsapp.net') },
    { team: 'New team', cy: 'Cy' },
  )
})

test('what came late is new, the phone’s history is not, and the newest 500 stay', async (t) => {
  const { link, events, hear, clock, dir, options } = await setUp(t)
  await link.start(events)
  const day = 24 * 60 * 60
  const sent = (id: string, days: number) =>
    message(id, { messageTimestamp: { low: NOW / SECOND - days * day } })
  clock.now = NOW + 5_000
  await hear('messages.upsert', {
    messages: [sent('late', 2), sent('history', 40), sent('new', 0)],
  })
  const ids = (since: number) => link.recent(since).map(({ text }) => text)
  assert.deepEqual(ids(NOW - 1), ['late', 'new'])
  assert.deepEqual(ids(NOW + 6_000), [])
  assert.deepEqual(ids(0), ['history', 'late', 'new'])

  const many = Array.from({ length: 600 }, (_, n) =>
    message(`m${n}`, { messageTimestamp: NOW / SECOND + n }),
  )
  await hear('messages.upsert', { messages: many.toReversed() })
  link.stop()
  const file = JSON.parse(readFileSync(join(dir, 'recent.json'), 'utf8'))
  assert.deepEqual(
    { count: file.length, first: file[0].text, last: file.at(-1).text },
    { count: 500, first: 'm100', last: 'm599' },
  )
  assert.equal(whatsappLink(options).recent(0).length, 500)
})

test('sending, and signing out of the phone', async (t) => {
  const { link, events, hear, done, keychain, dir } = await setUp(t)
  const send = () => link.send('4915@s.whatsapp.net', 'Hi')
  await link.start(events)
  await assert.rejects(send, { line: 'WhatsApp isn’t linked right now.' })
  await hear('connection.update', { connection: 'open' })
  await send()
  await link.forget()
  await assert.rejects(send, { line: 'WhatsApp isn’t linked right now.' })
  assert.deepEqual(done, ['sent Hi to 4915@s.whatsapp.net', 'logged out', 'ended'])
  assert.deepEqual({ folder: existsSync(dir), keys: keychain.all() }, { folder: false, keys: {} })
})
