import assert from 'node:assert/strict'
import type { TestContext } from 'node:test'
import { changeHash, headOf } from '#packages/contracts/tessary-crypto.ts'
import { chainOf } from '../device/records.ts'
import { putFriend } from '../friends/records.ts'
import { reconcile } from '../link/reconcile.ts'
import { type HomeOnRelay, testHomes, until } from '../test-homes.ts'
import { heldGroup } from './records.ts'
import { stateOf } from './state.ts'

/** Each holds the other’s list, as friends do. */
export function makeFriends(a: HomeOnRelay, b: HomeOnRelay) {
  for (const [one, other] of [
    [a, b],
    [b, a],
  ] as const) {
    const links = chainOf(other.n)
    const [handle, head] = [links[0]?.handle, headOf(links)]
    assert.ok(handle && head)
    putFriend(one.n, { handle, root: other.me.id, head, how: 'made', since: 1, state: 'pinned' })
    reconcile(one.n)
  }
}

export const stateIn = ({ n }: Pick<HomeOnRelay, 'n'>, id: string) => {
  const group = heldGroup(n, id)
  return group && stateOf(n, group)
}
export const changeHashes = ({ n }: HomeOnRelay, id: string) =>
  heldGroup(n, id)?.changes.map(changeHash)

/** Three people; ada knows both others, who don’t know each other. */
export async function three(t: TestContext) {
  const { relay, homes } = await testHomes(t, 'ada', 'bob', 'cleo')
  const [ada, bob, cleo] = homes
  makeFriends(ada, bob)
  makeFriends(ada, cleo)
  for (const { me } of homes) await until(() => relay.isOn(me.id), 'a link')
  return { relay, ada, bob, cleo }
}

export async function press(home: HomeOnRelay, path: string, body: object = {}) {
  const answer = await home.ask(`POST /tessary/groups${path}`, body)
  assert.equal(answer.status, 200, JSON.stringify(answer.body))
  return answer.body
}

/** A group that ada made, in which all of them are. */
export async function groupWith(ada: HomeOnRelay, others: readonly HomeOnRelay[]) {
  const members = others.map(({ n }) => chainOf(n)[0]?.handle)
  const id = String((await press(ada, '', { name: 'Trip', members })).made)
  for (const home of others) {
    await until(() => stateIn(home, id) === 'invited', 'an invite')
    await press(home, `/${id}/join`)
    await until(() => stateIn(home, id) === 'in', 'being in')
  }
  for (const home of others) await inStep(ada, home, id)
  return id
}

export async function inStep(a: HomeOnRelay, b: HomeOnRelay, id: string) {
  await until(() => `${changeHashes(a, id)}` === `${changeHashes(b, id)}`, 'the same record')
}
