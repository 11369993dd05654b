import assert from 'node:assert/strict'
import { randomBytes } from 'node:crypto'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { PART_BYTES } from '#packages/contracts'
import { chatView } from '../chats/view/chat-view.ts'
import { say as write } from '../chats/writing/say.ts'
import { putFriend } from '../friends/records.ts'
import { testDevice, testList } from '../test-home.ts'
import { type HomeOnRelay, until } from '../test-homes.ts'
import { clashIn } from './members/clash.ts'
import { groupOf, writeGroup } from './records.ts'
import { groupWith, press, stateIn, three } from './test-groups.ts'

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
