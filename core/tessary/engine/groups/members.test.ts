import assert from 'node:assert/strict'
import { randomBytes } from 'node:crypto'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { PART_BYTES } from '#packages/contracts'
import { chatView } from '../chats/view/chat-view.ts'
import { say as write } from '../chats/writing/say.ts'
import { knocksOf } from '../friends/knocks/records.ts'
import { waitingOn } from '../friends/members/records.ts'
import { heldFriend, putFriend } from '../friends/records.ts'
import { testDevice, testList } from '../test-home.ts'
import { type HomeOnRelay, until } from '../test-homes.ts'
import { clashIn } from './members/clash.ts'
import { groupOf, writeGroup } from './records.ts'
import { groupWith, makeFriends, press, stateIn, three } from './test-groups.ts'

const wordsIn = ({ n }: HomeOnRelay, id: string) => chatView(n, id).msgs.map(({ words }) => words)

async function say(home: HomeOnRelay, id: string, words: string) {
  const { status, body } = await home.ask(`POST /tessary/chats/${id}/say`, { words })
  assert.equal(status, 200, JSON.stringify(body))
}

test('a member whose handle is held with another key talks by the key of the group', async (t) => {
  const { ada, bob, cleo } = await three(t)
  const [head] = testList('cleo', [testDevice('mac')])
  assert.ok(head?.devices[0])
  const root = head.devices[0].id
  putFriend(bob.n, { handle: 'cleo', root, head, how: 'made', since: 1, state: 'pinned' })

  const id = await groupWith(ada, [bob, cleo])
  await until(() => clashIn(groupOf(bob.n, id), 'cleo')?.root === cleo.me.id)

  await say(cleo, id, 'Hello')
  await until(() => wordsIn(bob, id).includes('Hello'))
  await say(bob, id, 'Who is this?')
  await until(() => wordsIn(cleo, id).includes('Who is this?'))
})

test('an ended friend stays with the chat, is heard in the group, and can be a friend again', async (t) => {
  const { ada, bob, cleo } = await three(t)
  makeFriends(bob, cleo)
  const id = await groupWith(ada, [bob, cleo])
  await say(cleo, 'bob', 'Between us')
  await until(() => wordsIn(bob, 'cleo').includes('Between us'))

  await cleo.ask('POST /tessary/friends/bob/remove')
  await until(() => clashIn(groupOf(bob.n, id), 'cleo')?.head)
  const ended = heldFriend(bob.n, 'cleo')
  assert.deepEqual(
    { state: ended?.state, vouched: ended?.vouched, words: wordsIn(bob, 'cleo') },
    { state: 'ended', vouched: undefined, words: ['Between us'] },
  )
  await say(cleo, id, 'Hello all')
  await until(() => wordsIn(bob, id).includes('Hello all'))
  await say(bob, id, 'Hello')
  await until(() => wordsIn(cleo, id).includes('Hello'))

  await press(bob, `/${id}/members/cleo/friend`)
  await until(() => waitingOn(cleo.n).length === 1)
  cleo.e.asks.answer(waitingOn(cleo.n)[0]?.ask ?? '', 'yes')
  await until(() => heldFriend(bob.n, 'cleo')?.state === 'pinned')
  assert.deepEqual(wordsIn(bob, 'cleo'), ['Between us'])
  await until(() => clashIn(groupOf(bob.n, id), 'cleo') === undefined)
})

test('two members of a group become friends by a knock', async (t) => {
  const { ada, bob, cleo } = await three(t)
  await groupWith(ada, [bob, cleo])
  await until(() => heldFriend(bob.n, 'cleo')?.vouched && heldFriend(cleo.n, 'bob')?.vouched)
  const { profile } = (await cleo.ask<{ profile: { link: string } }>('GET /tessary')).body
  await bob.ask('POST /tessary/friends/knock', { link: profile.link, line: 'It’s me' })
  await until(() => knocksOf(bob.n)[0]?.heard && knocksOf(cleo.n).length === 1)
  await bob.ask('POST /tessary/knocks/cleo/compare', { pressed: 'same' })
  await until(() => knocksOf(cleo.n)[0]?.compare?.theirs === 'same')
  await cleo.ask('POST /tessary/knocks/bob/compare', { pressed: 'same' })
  for (const [home, other] of [
    [bob, 'cleo'],
    [cleo, 'bob'],
  ] as const) {
    await until(() => heldFriend(home.n, other)?.how === 'knock')
  }
})

test('who is greeted as they are added hears it, though they still read the lists of others', async (t) => {
  const { ada, bob, cleo } = await three(t)
  const id = await groupWith(ada, [bob])
  await press(ada, `/${id}/invite`, { handles: ['cleo'] })
  await until(() => stateIn(cleo, id) === 'invited')
  const { fetch } = cleo.n.sw
  cleo.n.sw.fetch = async (...request) => {
    await wait(100)
    return fetch(...request)
  }
  await press(cleo, `/${id}/join`)
  await until(() => groupOf(ada.n, id).changes.length === 3)
  await say(ada, id, 'Welcome')
  await until(() => stateIn(cleo, id) === 'in' && wordsIn(cleo, id).includes('Welcome'))
})

test('a message that is ahead of the record waits for the changes in between, its files too', async (t) => {
  const { ada, bob } = await three(t)
  const id = await groupWith(ada, [bob])
  const group = groupOf(bob.n, id)
  await press(ada, `/${id}/rename`, { name: 'Sea' })
  await until(() => groupOf(bob.n, id).changes.length === 3)
  writeGroup(bob.n, group)

  const files = [10, PART_BYTES + 1].map((size) => {
    return { name: `${size}.bin`, type: 'application/octet-stream', bytes: randomBytes(size) }
  })
  await write(ada.n, id, 'Ahead', { going: files })

  await until(() => wordsIn(bob, id).includes('Ahead'))
  await until(() => chatView(bob.n, id).msgs[0]?.files?.every(({ got, size }) => got === size))
  assert.equal(groupOf(bob.n, id).parked, undefined)
})
