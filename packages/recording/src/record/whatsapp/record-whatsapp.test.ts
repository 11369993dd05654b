import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { WhatsappLibrary } from '#packages/contracts'
import { Mask } from '../../mask/mask.ts'
import { filterWhatsApp } from './filter-events.ts'
import { recordWhatsApp } from './record-whatsapp.ts'

const mask = new Mask({
  rows: [
    { kind: 'chat', real: ['490111222'], demo: ['490555333'], words: 'keep' },
    { kind: 'chat', real: ['77@g.us'], demo: ['88@g.us'], words: 'Sounds good.' },
    { kind: 'value', real: ['Harbor'], demo: ['Mira'] },
    { kind: 'word', real: ['moonshot'], demo: ['project'] },
  ],
})

const CHAT = '490111222:3@s.whatsapp.net'
const GROUP = '77@g.us'

for (const [what, key, message, words] of [
  ['a known chat', { remoteJid: CHAT }, { conversation: 'hi' }, 'hi'],
  [
    'words that disappear',
    { remoteJid: CHAT },
    { ephemeralMessage: { message: { extendedTextMessage: { text: 'hi' } } } },
    'hi',
  ],
  [
    'own words in a group',
    { remoteJid: GROUP, fromMe: true },
    { conversation: 'hi' },
    'Sounds good.',
  ],
  [
    'a stranger in a group',
    { remoteJid: GROUP, participant: '5@lid' },
    { conversation: 'hi' },
    undefined,
  ],
  ['another chat', { remoteJid: '5@s.whatsapp.net' }, { conversation: 'hi' }, undefined],
  ['a picture', { remoteJid: CHAT }, { imageMessage: { caption: 'hi' } }, undefined],
  [
    'what is seen once',
    { remoteJid: CHAT },
    { viewOnceMessageV2: {}, conversation: 'hi' },
    undefined,
  ],
] as const) {
  test(`WhatsApp’s messages: ${what}`, () => {
    const full = {
      key: { id: '1', ...key },
      message,
      messageTimestamp: 5,
      pushName: 'Adams',
      status: 2,
    }
    const filtered = filterWhatsApp('messages.upsert', { messages: [full], type: 'notify' }, mask)
    const passing = {
      ...full,
      key: { fromMe: false, ...full.key },
      message: { conversation: words },
    }
    const { pushName: _name, status: _status, ...clean } = passing
    assert.deepEqual(filtered?.code, words && { messages: [clean], type: 'notify' })
  })
}

test('other events of WhatsApp', () => {
  const contacts = [
    { id: CHAT, notify: 'Harbor', imgUrl: 'x' },
    { id: '5@lid', notify: 'Harbor' },
  ]
  const code = (event: string, value: unknown) => filterWhatsApp(event, value, mask)?.code
  assert.deepEqual(code('contacts.upsert', contacts), [{ id: CHAT, notify: 'Harbor' }])
  assert.deepEqual(
    code('messaging-history.set', { chats: [{ id: CHAT, unreadCount: 2, name: 'Adams' }] }),
    {
      chats: [{ id: CHAT, unreadCount: 2 }],
      contacts: [],
      messages: [],
    },
  )
  assert.equal(code('chats.update', [{ id: '5@lid' }]), undefined)
  assert.equal(code('presence.update', { id: CHAT }), undefined)
  const error = { message: 'Harbor', output: { statusCode: 515, payload: {} } }
  assert.deepEqual(code('connection.update', { connection: 'close', lastDisconnect: { error } }), {
    connection: 'close',
    lastDisconnect: { error: { output: { statusCode: 515 } } },
  })
})

test('a recorded WhatsApp is heard in demo values and sends nothing', async () => {
  const hearers = new Map<string, (value: never) => unknown>()
  const done: string[] = []
  const real: WhatsappLibrary = {
    DisconnectReason: { loggedOut: 401 },
    Browsers: { macOS: (app) => ['Mac OS', app, '14'] },
    sessionIn: async () => ({ state: {}, save: async () => {} }),
    makeSocket: () => ({
      ev: { on: (event, hear) => void hearers.set(event, hear) },
      user: { id: CHAT, name: 'Harbor' },
      sendMessage: async () => done.push('sent'),
      logout: async () => void done.push('logged out'),
      end: () => void done.push('ended'),
      signalRepository: {},
    }),
  }
  const log: unknown[] = []
  const options = { mask, ms: () => 5, keep: (...exchange: unknown[]) => log.push(exchange) }
  const library = await recordWhatsApp(async () => real, options)()
  const socket = library.makeSocket({} as Parameters<WhatsappLibrary['makeSocket']>[0])
  const events: unknown[] = []
  for (const event of ['connection.update', 'creds.update', 'messages.upsert']) {
    socket.ev.on(event, (value) => events.push(value))
  }
  const tell = (event: string, value: unknown) => hearers.get(event)?.(value as never)
  const credentials = { me: 'Harbor' }
  tell('connection.update', { qr: 'a code' })
  tell('creds.update', credentials)
  const message = {
    key: { remoteJid: CHAT, id: '1' },
    message: { conversation: 'Harbor’s moonshot' },
  }
  tell('messages.upsert', { messages: [message] })

  const demo = '490555333:3@s.whatsapp.net'
  const user = { id: demo, name: 'Mira' }
  const messages = [
    {
      key: { remoteJid: demo, fromMe: false, id: '1' },
      message: { conversation: 'Mira’s project' },
    },
  ]
  assert.deepEqual(events, [{ qr: 'a code' }, credentials, { messages }])
  assert.deepEqual(log, [
    [
      { socket: 0, event: 'connection.update', n: 0 },
      { value: { event: { qr: '<qr>' }, user } },
      0,
    ],
    [{ socket: 0, event: 'creds.update', n: 1 }, { value: { event: null } }, 0],
    [{ socket: 0, event: 'messages.upsert', n: 2 }, { value: { event: { messages } } }, 0],
  ])
  assert.deepEqual({ user: socket.user, lids: socket.signalRepository }, { user, lids: undefined })
  await assert.rejects(socket.sendMessage(demo, { text: 'hi' }), /would reach the founder’s phone/)
  await assert.rejects(socket.logout(), /would unlink the founder’s phone/)
  socket.end()
  assert.deepEqual([done, log.length], [['ended'], 5])
})
