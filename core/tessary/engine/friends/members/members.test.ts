import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type HomeOnRelay, testComputer, testHomes, until } from '../../test-homes.ts'
import { answersOwed } from '../answers/records.ts'
import { heldFriend } from '../records.ts'
import { befriended } from '../test-friends.ts'
import { askedOf, waitingOn, writeWaiting } from './records.ts'

const asksIn = ({ e }: HomeOnRelay) => e.asks.waiting().filter(({ app }) => app === 'tessary')

test('two members of a group become friends without their admin', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob', 'cyd')
  const [ada, bob, cyd] = homes
  await befriended(ada, bob)
  await befriended(ada, cyd)
  const body = { name: 'Lake', members: ['bob', 'cyd'] }
  const { made } = (await ada.ask<{ made: string }>('POST /tessary/groups', body)).body
  for (const home of [bob, cyd]) {
    await until(() => asksIn(home).length === 1)
    await home.ask(`POST /tessary/groups/${made}/join`)
  }
  await until(() => heldFriend(bob.n, 'cyd')?.vouched && heldFriend(cyd.n, 'bob')?.vouched)

  const ask = (home: HomeOnRelay, handle: string) =>
    home.ask(`POST /tessary/groups/${made}/members/${handle}/friend`)
  assert.equal((await ask(bob, 'ada')).status, 403)
  assert.equal((await ask(bob, 'eve')).status, 400)

  // Not now tells nobody, and asking again changes nothing.
  await ask(bob, 'cyd')
  await until(() => waitingOn(cyd.n).length === 1)
  const second = await testComputer(t, cyd, relay)
  await until(() => heldFriend(second.n, 'bob')?.vouched)
  const ownWaiting = waitingOn(cyd.n)
  const sameAsk = second.e.asks.add({ app: 'tessary', title: 'The same', answers: [] })
  writeWaiting(
    second.n,
    ownWaiting.map((ask) => ({ ...ask, ask: sameAsk.id })),
  )
  const [first] = asksIn(cyd)
  assert.equal(first?.title, 'Be friends with @bob?')
  cyd.e.asks.answer(first?.id ?? '', 'later')
  await until(() => second.e.asks.get(sameAsk.id)?.state !== 'waiting')
  await until(() => answersOwed(bob.n).length === 0)
  await ask(bob, 'cyd')
  assert.deepEqual(
    { owed: answersOwed(bob.n), asked: askedOf(bob.n).length },
    { owed: [], asked: 1 },
  )

  // Whoever is asked already says yes by asking.
  await ask(cyd, 'bob')
  for (const [home, other] of [
    [bob, 'cyd'],
    [cyd, 'bob'],
  ] as const) {
    await until(() => heldFriend(home.n, other)?.vouched === undefined)
    await until(() => answersOwed(home.n).length === 0)
    assert.deepEqual({ asked: askedOf(home.n), waits: waitingOn(home.n) }, { asked: [], waits: [] })
  }
})
