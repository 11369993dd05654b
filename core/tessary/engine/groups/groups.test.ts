import assert from 'node:assert/strict'
import { test } from 'node:test'
import { changeHash } from '#packages/contracts/tessary-crypto.ts'
import { heldFriend } from '../friends/records.ts'
import { type HomeOnRelay, until } from '../test-homes.ts'
import { groupOf, headOfGroup } from './records.ts'
import { changeHashes, groupWith, inStep, press, stateIn, three } from './test-groups.ts'

const nameIn = ({ n }: HomeOnRelay, id: string) => headOfGroup(groupOf(n, id))?.name

test('friends join a group, know each other by it, and part again', async (t) => {
  const { ada, bob, cleo } = await three(t)
  bob.n.sw.home = () => ({ name: 'Bob' })
  cleo.n.sw.home = () => ({ name: 'Cleo' })
  const id = await groupWith(ada, [bob, cleo])

  await until(() => heldFriend(bob.n, 'cleo')?.name && heldFriend(cleo.n, 'bob')?.name)
  const met = heldFriend(bob.n, 'cleo')
  assert.deepEqual(
    { vouched: met?.vouched, root: met?.root, name: met?.name },
    { vouched: 'ada', root: cleo.me.id, name: 'Cleo' },
  )

  await press(ada, `/${id}/rename`, { name: ' Our  trip ' })
  await until(() => [bob, cleo].every((home) => nameIn(home, id) === 'Our trip'))

  await press(bob, `/${id}/leave`)
  await inStep(bob, cleo, id)
  await inStep(bob, ada, id)
  await press(ada, `/${id}/members/cleo/remove`)
  await until(() => stateIn(cleo, id) === 'removed')
  assert.deepEqual(
    { bob: stateIn(bob, id), theirs: heldFriend(bob.n, 'cleo'), ada: stateIn(ada, id) },
    { bob: 'left', theirs: undefined, ada: 'in' },
  )
})

test('two admins who rename a group while apart come to the same record', async (t) => {
  const { relay, ada, bob } = await three(t)
  const id = await groupWith(ada, [bob])
  await press(ada, `/${id}/members/bob/admin`)
  await inStep(ada, bob, id)
  const before = changeHashes(ada, id)?.length ?? 0

  relay.down()
  await press(ada, `/${id}/rename`, { name: 'Sea' })
  await press(bob, `/${id}/rename`, { name: 'Lake' })
  const renamed = [ada, bob].map((home) => headOfGroup(groupOf(home.n, id)))
  relay.up()

  await until(() => changeHashes(ada, id)?.length === before + 2, 'the lost one on top')
  await inStep(ada, bob, id)
  const [won, lost] = groupOf(ada.n, id).changes.slice(before)
  assert.ok(won && lost)
  assert.ok(renamed.some((change) => change && changeHash(change) === changeHash(won)))
  assert.deepEqual([won.name, lost.name].sort(), ['Lake', 'Sea'])
})

test('who was off hears what changed, and that they were taken out', async (t) => {
  const { relay, ada, bob, cleo } = await three(t)
  const id = await groupWith(ada, [bob, cleo])
  bob.stop()
  cleo.stop()
  await until(() => !relay.isOn(bob.me.id) && !relay.isOn(cleo.me.id), 'both being off')
  await press(ada, `/${id}/members/cleo/remove`)
  const out = changeHashes(ada, id)
  await press(ada, `/${id}/rename`, { name: 'Without cleo' })

  await bob.start()
  await cleo.start()
  await inStep(ada, bob, id)
  await until(() => stateIn(cleo, id) === 'removed')
  assert.deepEqual(changeHashes(cleo, id), out, 'nothing of what came after')
})

test('an invite and its Join wait for whoever is off', async (t) => {
  const { relay, ada, bob } = await three(t)
  bob.stop()
  await until(() => !relay.isOn(bob.me.id), 'bob being off')
  const id = String((await press(ada, '', { members: ['bob'] })).made)
  await bob.start()
  await until(() => stateIn(bob, id) === 'invited')

  // His add is signed, and never reaches him.
  const heal = relay.drop('off', ({ kind, to }) => kind === 'group' && to === bob.me.id)
  const ask = groupOf(bob.n, id).invite?.ask ?? ''
  bob.e.asks.answer(ask, 'join')
  await until(() => changeHashes(ada, id)?.length === 2, 'his add')
  assert.equal(stateIn(bob, id), 'joining')
  heal()
  relay.cut(bob.me.id)
  await until(() => stateIn(bob, id) === 'in')
})
