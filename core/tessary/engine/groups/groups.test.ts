import assert from 'node:assert/strict'
import { test } from 'node:test'
import { changeHash, headOf } from '#packages/contracts/tessary-crypto.ts'
import { chainOf } from '../device/records.ts'
import { heldFriend, put } from '../friends/records.ts'
import { reconcile } from '../link/reconcile.ts'
import { type HomeOnRelay, testHomes, until } from '../test-homes.ts'
import type { GroupFile } from '../types/groups.ts'
import { headOfGroup, heldGroup } from './records.ts'
import { stateOf } from './state.ts'

/** Each holds the other’s list, as friends do. */
function befriend(a: HomeOnRelay, b: HomeOnRelay) {
  for (const [one, other] of [
    [a, b],
    [b, a],
  ] as const) {
    const links = chainOf(other.n)
    const [handle, head] = [links[0]?.handle, headOf(links)]
    assert.ok(handle && head)
    put(one.n, { handle, root: other.me.id, head, how: 'made', since: 1, state: 'pinned' })
    reconcile(one.n)
  }
}

const stateIn = ({ n }: HomeOnRelay, id: string) => {
  const group = heldGroup(n, id)
  return group && stateOf(n, group)
}
const changesIn = ({ n }: HomeOnRelay, id: string) => heldGroup(n, id)?.changes.map(changeHash)
const nameIn = ({ n }: HomeOnRelay, id: string) => headOfGroup(heldGroup(n, id) as GroupFile)?.name

/** Three people; ada knows both others, who don’t know each other. */
async function three(t: Parameters<typeof testHomes>[0]) {
  const { relay, homes } = await testHomes(t, 'ada', 'bob', 'cleo')
  const [ada, bob, cleo] = homes
  befriend(ada, bob)
  befriend(ada, cleo)
  for (const { me } of homes) await until(() => relay.isOn(me.id), 'a link')
  return { relay, ada, bob, cleo }
}

async function press(home: HomeOnRelay, path: string, body: object = {}) {
  const answer = await home.ask(`POST /tessary/groups${path}`, body)
  assert.equal(answer.status, 200, JSON.stringify(answer.body))
  return answer.body
}

/** A group that ada made, in which all of them are. */
async function joined(ada: HomeOnRelay, others: readonly HomeOnRelay[]) {
  const members = others.map(({ n }) => chainOf(n)[0]?.handle)
  const made = String((await press(ada, '', { name: 'Trip', members })).made)
  for (const home of others) {
    await until(() => stateIn(home, made) === 'invited', 'an invite')
    await press(home, `/${made}/join`)
    await until(() => stateIn(home, made) === 'in', 'being in')
  }
  for (const home of others) await inStep(ada, home, made)
  return made
}

async function inStep(a: HomeOnRelay, b: HomeOnRelay, id: string) {
  await until(() => `${changesIn(a, id)}` === `${changesIn(b, id)}`, 'the same record')
}

test('friends join a group, know each other by it, and part again', async (t) => {
  const { ada, bob, cleo } = await three(t)
  const id = await joined(ada, [bob, cleo])

  const met = heldFriend(bob.n, 'cleo')
  assert.deepEqual(
    { vouched: met?.vouched, root: met?.root, state: met?.state },
    { vouched: 'ada', root: cleo.me.id, state: 'pinned' },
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
