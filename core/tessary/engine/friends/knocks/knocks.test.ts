import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testDevice, testList, testPerson } from '../../test-home.ts'
import { type HomeOnRelay, testComputer, testHomes, until } from '../../test-homes.ts'
import { testFriend } from '../../test-people.ts'
import type { Knock } from '../../types/friends.ts'
import { untilFriend } from '../test-friends.ts'
import { joinProfile, profileOf } from './profile.ts'
import { knocksOf, putKnock } from './records.ts'

async function profileLink({ ask }: HomeOnRelay) {
  const { body } = await ask<{ profile: { link: string } }>('GET /tessary')
  await ask('POST /tessary/profile/given')
  return body.profile.link
}

test('a knock waits, and makes friends of two who see the same keys', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const link = await profileLink(ada)
  const answer = await bob.ask<{ knock: { handle: string } }>('POST /tessary/friends/open', {
    link,
  })
  assert.equal(answer.body.knock.handle, 'ada')

  // Ada’s computer is off, and nobody tells Bob’s when it comes on.
  ada.stop()
  await bob.ask('POST /tessary/friends/knock', { link, line: ' It’s me,\n from the lake ' })
  await ada.start()
  await until(() => knocksOf(ada.n)[0]?.line === 'It’s me, from the lake')
  await until(() => knocksOf(bob.n)[0]?.heard)
  const knocks = () => relay.frames.filter(({ kind }) => kind === 'knock').length
  const before = knocks()

  await ada.ask('POST /tessary/knocks/bob/compare', { pressed: 'same' })
  await until(() => knocksOf(bob.n)[0]?.compare?.theirs === 'same')
  await bob.ask('POST /tessary/knocks/ada/compare', { pressed: 'same' })
  assert.equal((await untilFriend(ada, 'bob')).how, 'knock')
  assert.equal((await untilFriend(bob, 'ada')).compare?.key, bob.me.id)
  assert.deepEqual({ ada: knocksOf(ada.n), bob: knocksOf(bob.n) }, { ada: [], bob: [] })
  assert.equal(knocks(), before)
})

test('of two who had a handle, only the newer can be compared', async (t) => {
  const { n } = await testPerson(t, 'ada')
  const knock = (dir: Knock['dir'], device = testDevice('mac')): Knock => {
    const [head] = testList('bob', [device])
    assert.ok(head)
    return { handle: 'bob', dir, root: device.id, head, line: 'Hi', at: 1 }
  }
  const bob = testDevice('mac')
  for (const one of [knock('out'), knock('in', bob), knock('out', bob)]) putKnock(n, one)
  assert.deepEqual(
    knocksOf(n).map(({ dir, root }) => [dir, root]),
    [
      ['out', bob.id],
      ['in', bob.id],
    ],
  )
})

test('two computers of a person’s have one link, by which anybody knocks on both', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const link = await profileLink(ada)
  const second = await testComputer(t, ada, relay)
  await second.ask('GET /tessary')
  await until(() => profileOf(second.n)?.token === profileOf(ada.n)?.token)

  await bob.ask('POST /tessary/friends/knock', { link, line: `It’s me ${'x'.repeat(2_000)}` })
  await until(() => knocksOf(ada.n)[0] && knocksOf(second.n)[0] && knocksOf(bob.n)[0]?.heard)
  assert.deepEqual([knocksOf(ada.n)[0]?.line.length, knocksOf(bob.n)[0]?.gone], [1_000, undefined])

  await second.ask('POST /tessary/knocks/bob/not-now')
  await until(() => knocksOf(ada.n).length === 0)

  await second.ask('POST /tessary/profile/new')
  await until(() => profileOf(second.n)?.token === profileOf(ada.n)?.token)
  assert.ok(profileOf(ada.n)?.replaced?.some((token) => link.includes(token)))
  assert.deepEqual(joinProfile(ada.n, profileOf(second.n)), false)
})

test('a knock that became a friendship on one computer waits on no other', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const second = await testComputer(t, ada, relay)
  const link = await profileLink(ada)
  await until(() => profileOf(second.n)?.token === profileOf(ada.n)?.token)
  await bob.ask('POST /tessary/friends/knock', { link, line: 'It’s me' })
  await until(() => knocksOf(ada.n).length + knocksOf(second.n).length === 2)
  await ada.ask('POST /tessary/knocks/bob/compare', { pressed: 'same' })
  await until(() => knocksOf(bob.n)[0]?.compare?.theirs === 'same')
  await bob.ask('POST /tessary/knocks/ada/compare', { pressed: 'same' })
  await untilFriend(second, 'bob')
  assert.deepEqual(knocksOf(second.n), [])
})

test('of a hundred knocks the oldest that nobody touched goes', async (t) => {
  const { n } = await testPerson(t, 'ada')
  for (let at = 0; at <= 101; at++) {
    const { handle, root, head } = testFriend(`bob${at}`)
    const compare = at === 0 ? { mine: 'same' as const } : {}
    putKnock(n, { handle, dir: 'in', root, head, line: 'Hi', at, compare })
  }
  const handles = knocksOf(n).map(({ handle }) => handle)
  assert.deepEqual([handles.length, ...handles.slice(-2)], [100, 'bob3', 'bob0'])
})

test('a knock on a link that was replaced is answered so, and goes no further', async (t) => {
  const { homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const link = await profileLink(ada)
  await ada.ask('POST /tessary/profile/new')
  await ada.ask('POST /tessary/profile/given')
  await bob.ask('POST /tessary/friends/knock', { link, line: 'Hello' })
  await until(() => knocksOf(bob.n)[0]?.gone)
  assert.deepEqual(knocksOf(ada.n), [])
  const { status } = await bob.ask('POST /tessary/knocks/ada/compare', { pressed: 'same' })
  assert.equal(status, 403)
})
