import assert from 'node:assert/strict'
import { test } from 'node:test'
import { pairHash } from '#packages/contracts/tessary-crypto.ts'
import { messagesOf } from '../chats/kept/kept-chats.ts'
import { landChat } from '../chats/kept/land.ts'
import { testDevice, testList, testPerson } from '../test-home.ts'
import { testMessage } from '../test-people.ts'
import type { Friend, FriendBody } from '../types/friends.ts'
import { oweAnswer } from './answers/owe.ts'
import { answersOwed } from './answers/records.ts'
import { goneOf, setGone } from './gone.ts'
import { invitesOf } from './invites/records.ts'
import { friendsOf, putFriend, writeFriends } from './records.ts'

function friend(handle: string, more: Partial<Friend> = {}): Friend {
  const device = testDevice('mac')
  const [head] = testList(handle, [device])
  assert.ok(head)
  return { handle, root: device.id, head, how: 'made', since: 1, state: 'pinned', ...more }
}

test('friends without a place on the water get the one they stood on', async (t) => {
  const { n } = await testPerson(t, 'ada')
  const friends = [friend('bob'), friend('cyd', { plot: 2 }), friend('dan', { state: 'ended' })]
  writeFriends(n, friends)
  assert.deepEqual(
    friendsOf(n).map(({ plot }) => plot),
    [0, 2, undefined],
  )

  // A place that is taken can’t be had twice; only an own friend is no longer gone.
  const eve = friend('eve', { plot: 2 })
  setGone(n, { handle: 'eve', root: eve.root, at: 1 })
  putFriend(n, { ...eve, vouched: 'bob' })
  assert.equal(goneOf(n).length, 1)
  putFriend(n, eve)
  assert.deepEqual(goneOf(n), [])
  const [first] = friendsOf(n)
  assert.equal(first?.handle, 'eve')
  assert.ok(![undefined, 0, 2].includes(first.plot))
})

test('a newcomer begins no chat with what was written to who had the handle before', async (t) => {
  const { n } = await testPerson(t, 'ada')
  const before = friend('bob')
  const hello = testMessage('hello', 1)
  const chat = [{ ...hello, rec: { ...hello.rec, device: before.root } }]
  for (const [who, words] of [
    [before, 1],
    [friend('bob'), 0],
  ] as const) {
    writeFriends(n, [])
    landChat(n, 'bob', chat)
    putFriend(n, who)
    assert.equal(messagesOf(n, 'bob').length, words)
  }
  const files = n.h.files.own().list('chats')
  assert.match(files.map(({ name }) => name).join(), /^bob\.former-\d+$/)
})

test('pictures lie beside the friends, and go with them', async (t) => {
  const { n } = await testPerson(t, 'ada')
  const files = n.h.files.own()
  const pic = 'data:image/jpeg;base64,AAAA'
  writeFriends(n, [friend('constructor', { pic }), friend('bob', { pic }), friend('cyd')])
  const pictures = () => friendsOf(n).map((one) => one.pic)

  // Another engine reads them again.
  const again = { ...n }
  assert.ok(!files.readBytes('friends.json')?.includes(pic))
  assert.deepEqual(
    friendsOf(again).map((one) => one.pic),
    [pic, pic, undefined],
  )
  files.remove('faces/bob')
  assert.deepEqual(
    friendsOf({ ...n }).map((one) => one.pic),
    [pic, undefined, undefined],
  )
  writeFriends(n, friendsOf(n).slice(1))
  assert.deepEqual(
    { shown: pictures(), files: files.walk('faces') },
    { shown: [pic, undefined], files: [] },
  )
})

test('links for one friend each become invites', async (t) => {
  const { n } = await testPerson(t, 'ada')
  const secret = 'a'.repeat(22)
  const links = [
    { secret, made: 1, state: 'open' },
    { id: pairHash('b'), made: 2, state: 'used', handle: 'bob' },
  ]
  n.h.files.own().writeJson('links.json', { links })
  assert.deepEqual(invitesOf(n), [
    { id: pairHash(secret), secret, made: 1, state: 'open', by: [] },
    { id: pairHash('b'), made: 2, state: 'cancelled', by: [{ handle: 'bob', at: 2 }] },
  ])
  assert.ok(!n.h.files.own().exists('links.json'))
})

const pinned: FriendBody = { said: 'pinned' }
const compare: FriendBody = { said: 'compare', key: 'a', pressed: 'same' }
const ask: FriendBody = { said: 'ask', group: 'a' }

for (const [owed, next, left, why] of [
  [[pinned, compare], compare, ['pinned', 'compare'], 'one of each word'],
  [[pinned, compare, ask], { said: 'removed' }, ['ask', 'removed'], 'an end outdoes friendship'],
] as const) {
  test(`a device is owed ${left.join(' and ')}: ${why}`, async (t) => {
    const { n } = await testPerson(t, 'ada')
    const [device, other] = [testDevice('mac'), testDevice('mac')]
    oweAnswer(n, other, pinned)
    for (const body of [...owed, next]) oweAnswer(n, device, body)
    const words = answersOwed(n).filter(({ to }) => to.id === device.id)
    assert.deepEqual(
      { words: words.map(({ body }) => body.said), all: answersOwed(n).length },
      {
        words: left,
        all: left.length + 1,
      },
    )
  })
}
