import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testHome } from '../../test-home.ts'
import type { KeptMessage } from '../../types/chats.ts'
import { chatKeys, messagesOf } from './kept-chats.ts'
import { landBackup, landChat } from './land.ts'
import { saveChatNow, saveChatSoon, saveChats } from './save-chat.ts'

const message = (id: string, at = 1): KeptMessage => {
  const texts = { from: 'ada', device: 'd', to: 'ada', words: id, nonce: '', sig: '' }
  return { rec: { v: 1, id, at, ...texts }, got: at }
}

test('a damaged chat hides no other, and is copied aside before it is written', async (t) => {
  const { n } = await testHome(t)
  const own = n.h.files.own()
  own.writeJson('chats/self.json', { msgs: [message('a'), { rec: null }, message('b')] })
  own.writeBytes('chats/bob.json', '{"msgs": [')
  const before = chatKeys(n)
  saveChatNow(n, 'bob', { add: [message('c')] })
  const files = own.list('chats').map(({ name }) => name.replace(/\d+$/, ''))
  assert.deepEqual(
    { before, self: messagesOf(n, 'self').length, files: files.sort() },
    { before: ['self'], self: 2, files: ['bob.json', 'bob.json.damaged-', 'self.json'] },
  )
})

test('a long chat writes little at a time, and is whole again at the next start', async (t) => {
  const { n } = await testHome(t)
  const own = n.h.files.own()
  /** The chat as the next start reads it. */
  const readAgain = () => messagesOf({ ...n }, 'self')
  const many = Array.from({ length: 4_500 }, (_, at) => message(`m${at}`, at * 2))
  landBackup(n, 'self', many)
  const whole = own.readBytes('chats/self.json') ?? ''
  saveChatSoon(n, 'self', { change: [{ ...message('m7', 14), read: 1 }] })
  saveChats(n)
  // Its own file still holds all of them, as after a stop right then.
  const turned = readAgain()

  saveChatNow(n, 'self', { gone: 'm8' })
  saveChatNow(n, 'self', { add: [message('late', 21)] })
  const savedBytes = own.readBytes('chats/self.json') ?? ''
  const after = readAgain()
  assert.deepEqual(
    {
      turned: [turned.length, turned[7]?.read],
      isSmaller: savedBytes.length < whole.length / 2,
      places: after.slice(6, 11).map(({ rec }) => rec.id),
      isSame: JSON.stringify(after) === JSON.stringify(messagesOf(n, 'self')),
    },
    {
      turned: [4_500, 1],
      isSmaller: true,
      places: ['m6', 'm7', 'm9', 'm10', 'late'],
      isSame: true,
    },
  )
})

test('messages of other computers join a chat once; only a backup’s bring back deleted ones', async (t) => {
  const { n } = await testHome(t)
  saveChatNow(n, 'self', { add: [message('a', 1), message('b', 3)] })
  saveChatNow(n, 'self', { gone: 'a' })
  const others = [
    message('a', 1),
    { ...message('c', 2), owed: ['d'], read: 5 },
    'none',
    message('b'),
  ]
  const landed = [
    landChat(n, 'self', others),
    landChat(n, 'self', others),
    landChat(n, '/', others),
  ]
  const [c] = messagesOf(n, 'self')
  const back = landBackup(n, 'self', others)
  assert.deepEqual(
    { landed, c, back, all: messagesOf(n, 'self').map(({ rec }) => rec.id) },
    { landed: [1, 0, 0], c: { ...message('c', 2), read: 5 }, back: 1, all: ['a', 'c', 'b'] },
  )
})
