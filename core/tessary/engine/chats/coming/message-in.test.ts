import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import type { Frame } from '#packages/contracts'
import {
  fileHashOf,
  type GroupChange,
  headOf,
  type MessageFields,
  type MessageRecord,
  makeMessage,
  messageBytes,
  sign,
} from '#packages/contracts/tessary-crypto.ts'
import { writeChain } from '../../device/records.ts'
import { putFriend } from '../../friends/records.ts'
import { writeGroup } from '../../groups/records.ts'
import { listRelay, type TestDevice, testDevice, testList, testPerson } from '../../test-home.ts'
import { until } from '../../test-homes.ts'
import { messagesOf } from '../kept/kept-chats.ts'
import { messageIn } from './message-in.ts'
import { receiptIn } from './receipt-in.ts'

const [phone, bobs, bobsPhone] = [testDevice(), testDevice('mac'), testDevice()]

async function adaWithBob(t: TestContext) {
  const { n, ask } = await testPerson(t, 'ada')
  const here = testDevice('mac', n.secret)
  writeChain(n, testList('ada', [here], [here, phone]))
  const head = headOf(testList('bob', [bobs], [bobs, bobsPhone]))
  assert.ok(head)
  putFriend(n, { handle: 'bob', root: bobs.id, head, how: 'made', since: 1, state: 'pinned' })
  return { n, ask }
}

function written(by: TestDevice, fields: Partial<MessageFields> = {}): MessageRecord {
  const from = by === phone ? 'ada' : 'bob'
  return makeMessage(by.secret, { from, device: by.id, to: 'ada', at: 1, words: 'Hi', ...fields })
}

const friend = (device: TestDevice) => ({ device, own: false, friend: 'bob' })
const own = { device: phone, own: true }

for (const [why, from, record, hand, refused] of [
  ['from its writer', friend(bobs), written(bobs), false, undefined],
  ['handed on by a phone of the person’s', own, written(bobs), true, undefined],
  ['handed on by a friend’s device', friend(bobsPhone), written(bobs), true, 'message'],
  ['passed on without saying so', own, written(bobs), false, 'message'],
  ['for somebody else', friend(bobs), written(bobs, { to: 'cleo' }), false, 'message'],
  ['of somebody unknown', own, written(bobs, { from: 'cleo' }), true, 'message'],
  ['in the person’s own name', friend(bobs), written(bobs, { from: 'ada' }), false, 'message'],
  ['of a device that is none of the writer’s', own, written(testDevice()), true, 'message device'],
  ['with other words', friend(bobs), { ...written(bobs), words: 'No' }, false, 'message id'],
  [
    'with another quote',
    friend(bobs),
    { ...written(bobs), reply: { id: 'a'.repeat(64), from: 'ada', words: 'Never said' } },
    false,
    'message signature',
  ],
] as const) {
  test(`a message ${why} is ${refused ? 'refused' : 'kept'}`, async (t) => {
    const { n } = await adaWithBob(t)
    messageIn(n, from, {} as Frame, { record, hand })
    await until(() => messagesOf(n, 'bob').length > 0 || Object.keys(n.refused).length > 0)
    assert.deepEqual(
      { kept: messagesOf(n, 'bob').length + messagesOf(n, 'self').length, refused: n.refused },
      { kept: refused ? 0 : 1, refused: refused ? { [refused]: 1 } : {} },
    )
  })
}

test('a second record by a known id brings no files in the place of the first one’s', async (t) => {
  const { n } = await adaWithBob(t)
  const fileOf = (text: string) => {
    const bytes = Buffer.from(text)
    return { name: text, type: 'text/plain', size: bytes.length, hash: fileHashOf(bytes) }
  }
  const first = written(bobs, { files: [fileOf('one')] })
  const { sig, ...fields } = { ...first, files: [fileOf('two')] }
  const second = { ...fields, sig: sign(bobs.secret, messageBytes(fields)) }
  const dataOf = (text: string) => [Buffer.from(text).toString('base64')]
  const fileHere = () => n.h.files.own().readBytes(`files/${first.id}/0`)?.toString()

  messageIn(n, friend(bobs), {} as Frame, { record: first })
  messageIn(n, friend(bobs), {} as Frame, { record: second, data: dataOf('two') })
  const before = fileHere()
  messageIn(n, friend(bobs), {} as Frame, { record: first, data: dataOf('one') })
  assert.deepEqual({ before, after: fileHere() }, { before: undefined, after: 'one' })
})

test('a friend’s receipt tells nothing of a chat that isn’t theirs', async (t) => {
  const { n, ask } = await adaWithBob(t)
  await ask('POST /tessary/chats/self/say', { words: 'A secret' })
  const before = messagesOf(n, 'self')[0]
  receiptIn(n, friend(bobs), { said: 'read', ids: [before?.rec.id] })
  assert.deepEqual(messagesOf(n, 'self')[0], before)
})

test('a former member who writes gets the changes that they lack', async (t) => {
  const { n } = await adaWithBob(t)
  const id = 'c'.repeat(64)
  const members = [{ handle: 'ada', root: 'r' }]
  const changes = [{ seq: 1 }, { seq: 2 }, { seq: 3, kind: 'remove', who: 'bob' }]
  const record = changes.map((change) => ({ ...change, members }) as GroupChange)
  writeGroup(n, { id, changes: record, since: 1 })
  const asked: unknown[] = []
  n.on.groupFrame = (_, body) => void asked.push(body)
  const late = written(bobs, { to: id, group: { seq: 2, head: 'd'.repeat(64) } })
  messageIn(n, friend(bobs), {} as Frame, { record: late })
  await until(() => asked.length > 0)
  assert.deepEqual(
    { asked, refused: n.refused },
    { asked: [{ group: id, ask: 3 }], refused: { 'message not a member': 1 } },
  )
})

test('a message of a friend’s new device is kept once their list was read again', async (t) => {
  const { n } = await adaWithBob(t)
  const newer = testDevice('mac')
  const list = testList('bob', [bobs], [bobs, bobsPhone], [bobs, bobsPhone, newer])
  n.sw.fetch = listRelay({ bob: list }).fetch
  messageIn(n, own, {} as Frame, { record: written(newer), hand: true })
  await until(() => messagesOf(n, 'bob').length > 0)
})
