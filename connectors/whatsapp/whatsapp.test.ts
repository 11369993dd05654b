import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ViewItem } from '#packages/engine'
import { testConnector } from '../src/test-connector.ts'
import { connectorSuite } from '../src/test-suite.ts'
import { inbox } from './inbox/index.ts'

connectorSuite(import.meta.dirname, {})

const GROUP = '123@g.us'
const ben = { from: { name: 'Ben', handle: '+44', pic: '/ben' } }
const eve = { from: { name: 'Eve' } }
const own = { from: { name: 'You' }, mine: true as const }

function said(thread: string, from: Partial<ViewItem>): ViewItem {
  return {
    id: 'm',
    service: 'whatsapp',
    thread,
    place: 'Garden',
    at: 1,
    link: '',
    text: 'Tea?',
    kind: 'message',
    from: { name: '' },
    ...from,
  }
}

for (const [why, thread, writers, expected] of [
  ['a group', GROUP, [ben, own, eve, ben], { name: 'Garden', line: 'Ben, you and Eve' }],
  ['a group of two', GROUP, [ben, own], { name: 'Garden', line: 'Ben and you' }],
  ['a person', '44@s', [own, ben], { name: 'Ben', line: '+44' }],
  ['a person who hasn’t answered', '44@s', [own], { name: 'Garden', line: '' }],
] as const) {
  test(`the view of a chat with ${why}`, () => {
    const story = writers.map((from) => said(thread, from))
    const item = story[0] ?? assert.fail()
    const view = inbox.view?.(item, { story, seen: null, read: null, face: () => undefined })
    const { who, line } = view as unknown as { who: { name: string }; line: string }
    assert.deepEqual({ name: who.name, line }, expected)
  })
}

test('a group’s messages tell who wrote them', () => {
  const [item = assert.fail(), ...more] = [ben, own].map((from) => said(GROUP, from))
  const fresh = { ...item, fresh: true as const, attachments: [] }
  const store = { story: [fresh, ...more], seen: null, read: null, face: () => undefined }
  const message = { id: 'm', at: 1, text: 'Tea?' }
  assert.deepEqual(inbox.view?.(item, store)?.messages, [
    { ...message, mine: false, who: { name: 'Ben', pic: '/ben' }, fresh: true },
    { ...message, mine: true },
  ])
})

test('its functions refuse while Inbox reads the chats', async (t) => {
  const accounts = [{ account: '+44', via: 'session' as const }]
  const { call } = await testConnector(t, import.meta.dirname, { accounts })
  const refused = { status: 403, line: 'WhatsApp can’t be connected yet.' }
  await assert.rejects(call('whatsapp.read', { chat: 'Ben' }), refused)
  await assert.rejects(call('whatsapp.send', { chat: 'Ben', text: 'Tea?' }), refused)
})
