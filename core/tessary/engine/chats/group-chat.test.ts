import assert from 'node:assert/strict'
import { test } from 'node:test'
import { headOf } from '#packages/contracts/tessary-crypto.ts'
import { chainOf } from '../device/records.ts'
import { putFriend } from '../friends/records.ts'
import { heldGroup } from '../groups/records.ts'
import { stateOf } from '../groups/state.ts'
import { reconcile } from '../link/reconcile.ts'
import { type HomeOnRelay, testHomes, until } from '../test-homes.ts'
import { chatView } from './view/chat-view.ts'

function hold({ n }: HomeOnRelay, other: HomeOnRelay) {
  const head = headOf(chainOf(other.n))
  assert.ok(head)
  const { handle } = head
  putFriend(n, { handle, root: other.me.id, head, how: 'made', since: 1, state: 'pinned' })
  reconcile(n)
}

const stateIn = ({ n }: HomeOnRelay, id: string) => {
  const group = heldGroup(n, id)
  return group && stateOf(n, group)
}

/** Ada’s group with bob and cleo, who are friends of hers and not of each other. */
async function trip(t: Parameters<typeof testHomes>[0]) {
  const { relay, homes } = await testHomes(t, 'ada', 'bob', 'cleo')
  const [ada, bob, cleo] = homes
  for (const other of [bob, cleo]) {
    hold(ada, other)
    hold(other, ada)
  }
  for (const { me } of homes) await until(() => relay.isOn(me.id), 'a link')
  const { body } = await ada.ask<{ made: string }>('POST /tessary/groups', {
    name: 'Trip',
    members: ['bob', 'cleo'],
  })
  const id = body.made
  for (const home of [bob, cleo]) {
    await until(() => stateIn(home, id) === 'invited', 'an invite')
    await home.ask(`POST /tessary/groups/${id}/join`)
    await until(() => stateIn(home, id) === 'in', 'being in')
  }
  await until(() => heldGroup(bob.n, id)?.changes.length === 3)
  return { relay, ada, bob, cleo, id }
}

test('a member who is no friend gets what was said while they were off, once they are on', async (t) => {
  const { relay, bob, cleo, id } = await trip(t)
  cleo.stop()
  await until(() => !relay.isOn(cleo.me.id))
  const { body } = await bob.ask<ReturnType<typeof chatView>>(`POST /tessary/chats/${id}/say`, {
    words: 'Who drives?',
  })
  const question = body.msgs[0]
  await until(() => bob.n.off.has(cleo.me.id))
  await cleo.start()
  await until(() => chatView(cleo.n, id).msgs.length > 0, 'a message')
  await until(() => chatView(bob.n, id).msgs[0]?.marks?.rows.every(({ state }) => state === 'has'))
  assert.deepEqual(
    chatView(cleo.n, id).msgs.map((message) => [message.id, message.from]),
    [[question?.id, 'bob']],
  )
})

test('a member who was taken off while they were away hears it when they write', async (t) => {
  const { relay, ada, bob, cleo, id } = await trip(t)
  cleo.stop()
  await until(() => !relay.isOn(cleo.me.id))
  await ada.ask(`POST /tessary/groups/${id}/members/cleo/remove`)
  await until(() => heldGroup(bob.n, id)?.changes.length === 4)
  await cleo.start()
  await cleo.ask(`POST /tessary/chats/${id}/say`, { words: 'Still here?' })
  await until(() => stateIn(cleo, id) === 'removed', 'being removed')
  assert.deepEqual(chatView(ada.n, id).msgs, [])
})
