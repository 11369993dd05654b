import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { linkHash } from '#packages/contracts/tessary-crypto.ts'
import { messagesOf } from '../chats/kept/kept-chats.ts'
import { chainOf } from '../device/records.ts'
import { groupsIn } from '../groups/state.ts'
import { makeFriends } from '../groups/test-groups.ts'
import { change, listed, postLink } from '../list/change.ts'
import { testPerson } from '../test-home.ts'
import { emptyHome, testHomes, testPhone, until } from '../test-homes.ts'
import { testFriend } from '../test-people.ts'
import { oweAnswer } from './answers/owe.ts'
import { answersOwed } from './answers/records.ts'
import type { MadeInvite } from './invites/made.ts'
import { invitesOf } from './invites/records.ts'
import { friendsOf, heldFriend, putFriend } from './records.ts'
import { acceptInvite, befriended, givenInvite, untilFriend } from './test-friends.ts'
import { refreshOne } from './upkeep/refresh.ts'

test('two who became friends by an invite see each other, compare keys and part', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const invite = await befriended(ada, bob)
  const firstFriend = async ({ ask }: typeof ada) =>
    (await ask<{ friends: Record<string, never>[] }>('GET /tessary')).body.friends[0]
  for (const home of homes) {
    await until(() => [...home.n.friendsOn.values()].some(({ on }) => on))
    await until(() => answersOwed(home.n).length === 0)
  }
  const friend = await firstFriend(bob)
  assert.partialDeepStrictEqual(friend, { handle: 'ada', how: 'opened', state: 'pinned', on: true })
  assert.equal((await firstFriend(ada))?.root, bob.me.id)

  await ada.ask('POST /tessary/friends/bob/compare', { pressed: 'same' })
  await until(() => heldFriend(bob.n, 'ada')?.compare?.theirs === 'same')
  await bob.ask('POST /tessary/friends/ada/compare', { pressed: 'same' })
  await until(() => heldFriend(ada.n, 'bob')?.compare?.at)
  assert.equal(heldFriend(ada.n, 'bob')?.compare?.key, ada.me.id)

  bob.stop()
  await ada.ask('POST /tessary/friends/bob/undo')
  assert.deepEqual(friendsOf(ada.n), [])
  await bob.start()
  assert.equal((await untilFriend(bob, 'ada', 'ended')).ended, 'undone')

  // The same invite brings them back no more.
  const links = () => relay.frames.filter(({ kind }) => kind === 'link').length
  const before = links()
  await acceptInvite(bob, invite)
  await until(() => links() > before)
  await untilFriend(bob, 'ada', 'ended')
  assert.deepEqual(friendsOf(ada.n), [])
})

test('who parted may be friends again, whatever of it came late', async (t) => {
  const { homes, relay } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const isSettled = () => answersOwed(ada.n).length + answersOwed(bob.n).length === 0
  await befriended(ada, bob)
  await until(isSettled)
  await Promise.all([
    ada.ask('POST /tessary/friends/bob/remove'),
    bob.ask('POST /tessary/friends/ada/remove'),
  ])
  await until(isSettled)

  await befriended(ada, bob)
  await until(isSettled)
  const invite = await givenInvite(bob)
  bob.stop()
  await until(() => !relay.isOn(bob.me.id))
  await ada.ask('POST /tessary/friends/bob/remove')
  await acceptInvite(ada, invite)
  await bob.start()
  await untilFriend(ada, 'bob')
  await until(isSettled)
  assert.equal(heldFriend(bob.n, 'ada')?.state, 'pinned')
})

test('a greeting tells that the invite was answered to a device that is gone', async (t) => {
  const { homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  makeFriends(ada, bob)
  const friend = heldFriend(bob.n, 'ada')
  assert.ok(friend)
  putFriend(bob.n, { ...friend, how: 'opened', state: 'sent' })
  ada.stop()
  await ada.start()
  await untilFriend(bob, 'ada')
})

test('an earlier end that crosses the yes to a new invite undoes nothing', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  makeFriends(ada, bob)
  const friend = heldFriend(bob.n, 'ada')
  assert.ok(friend)
  // Something else keeps the link up.
  await givenInvite(bob)
  await until(() => relay.isOn(ada.me.id) && relay.isOn(bob.me.id))
  putFriend(bob.n, { ...friend, state: 'sent', out: { link: 'l', proof: 'p' } })
  oweAnswer(ada.n, bob.me, { said: 'removed' })
  await untilFriend(bob, 'ada', 'ended')
  oweAnswer(ada.n, bob.me, { said: 'pinned' })
  assert.equal((await untilFriend(bob, 'ada')).ended, undefined)
})

test('an acceptance, and its answer, reach computers that were off', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const invite = await givenInvite(ada)
  await until(() => relay.isOn(ada.me.id))
  ada.stop()
  await until(() => !relay.isOn(ada.me.id))
  // Bob’s stops right after his yes.
  const { link } = invite
  const { body } = await bob.ask<{ opened: { ask: string } }>('POST /tessary/friends/open', {
    link,
  })
  bob.stop()
  bob.e.asks.answer(body.opened.ask, 'yes')
  await bob.start()
  await untilFriend(bob, 'ada', 'sent')

  // Bob’s own link stays up all the while.
  const heal = relay.drop('rate', ({ kind, from }) => kind === 'friend' && from === ada.me.id)
  await ada.start()
  await untilFriend(ada, 'bob')
  assert.equal(heldFriend(bob.n, 'ada')?.state, 'sent')
  heal()
  await untilFriend(bob, 'ada')
})

test('a friend who names ever new lists has theirs read a few times only', async (t) => {
  const { n } = await testPerson(t, 'ada')
  putFriend(n, testFriend('bob'))
  let readings = 0
  n.sw.fetch = async () => {
    readings++
    await wait(40)
    return Response.json({ chain: [heldFriend(n, 'bob')?.head] })
  }
  for (let at = 0; at < 40; at++) {
    refreshOne(n, 'bob')
    await wait(5)
  }
  // One reading asks twice: by the handle, and by the root.
  assert.equal(readings, 2)
})

test('whoever gets a friend’s freed handle is not that friend', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const invite = await befriended(ada, bob)
  bob.stop()
  relay.lists.delete('bob')
  const other = await emptyHome(t, relay)
  await other.ask('POST /tessary/join', { handle: 'bob' })

  await acceptInvite(other, invite)
  await until(() => ada.n.refused.link)
  assert.equal((await untilFriend(ada, 'bob')).root, bob.me.id)
})

test('a friend who left stays on the water until that was seen, and their handle is free', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const invite = await befriended(ada, bob)
  await bob.ask('POST /tessary/leave', { end: true })
  assert.equal((await untilFriend(ada, 'bob', 'ended')).ended, 'left')
  const plots = async (route: string) => {
    const { body } = await ada.ask<{ friends: { plot?: number }[] }>(route)
    return body.friends.map(({ plot }) => plot)
  }
  assert.deepEqual(await plots('POST /tessary/opened'), [0])
  assert.deepEqual(await plots('POST /tessary/opened'), [undefined])

  // A cancelled invite takes back whoever accepted it before, but by their key and not their name.
  await givenInvite(ada)
  await ada.ask(`POST /tessary/invites/${invite.id}/cancel`)
  const other = await emptyHome(t, relay)
  await other.ask('POST /tessary/join', { handle: 'bob' })
  await acceptInvite(other, invite)
  assert.equal((await untilFriend(other, 'ada', 'ended')).ended, 'cancelled')
  assert.equal(heldFriend(ada.n, 'bob')?.root, bob.me.id)
})

test('a friend who lists others’ devices as theirs gains nothing by it', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob', 'eve')
  const [ada, bob, eve] = homes
  await befriended(ada, bob)
  await befriended(ada, eve)
  const stolen = [ada, bob].map(({ me }) => ({ ...me, kind: 'mac' as const }))
  await change(eve.n, (head) => [...listed(head), ...stolen], postLink(eve.n))
  await eve.ask('POST /tessary/chats/ada/say', { words: 'Hello' })
  await until(() => heldFriend(ada.n, 'eve')?.head.seq === 2)

  await bob.ask('POST /tessary/chats/ada/say', { words: 'It’s me' })
  await until(() => messagesOf(ada.n, 'bob').length === 1)
  await ada.ask('POST /tessary/chats/eve/say', { words: 'Hello' })
  assert.ok(!relay.frames.some(({ from, to }) => from === to))
})

test('a former friend’s chat goes to nobody who has their handle now', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const invite = await befriended(ada, bob)
  await ada.ask('POST /tessary/chats/bob/say', { words: 'Only for you' })
  await bob.ask('POST /tessary/leave', { end: true })
  await untilFriend(ada, 'bob', 'ended')
  const other = await emptyHome(t, relay)
  await other.ask('POST /tessary/join', { handle: 'bob' })

  const theirs = await givenInvite(other)
  const { status } = await ada.ask('POST /tessary/friends/open', { link: theirs.link })
  assert.equal(status, 403)
  await acceptInvite(other, invite)
  await until(() => ada.e.asks.waiting().length === 1)
  assert.equal(heldFriend(ada.n, 'bob')?.root, bob.me.id)

  // It is for the person to let the old one go.
  await ada.ask('POST /tessary/friends/bob/remove')
  assert.notEqual((await untilFriend(ada, 'bob')).root, bob.me.id)
  assert.equal(messagesOf(ada.n, 'bob').length, 0)
  assert.deepEqual(ada.e.asks.waiting(), [])
})

test('phones are known: a friend’s new one, and what one’s own says of friends', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada', 'bob', 'cyd')
  const [ada, bob, cyd] = homes
  await befriended(ada, bob)
  const phone = await testPhone(bob, relay, 'Pixel')
  await phone.meet('ada')
  phone.send(ada.me, 'hello', { name: 'Pixel', kind: 'phone' })
  await until(() => heldFriend(ada.n, 'bob')?.devices?.[phone.device.id]?.name === 'Pixel')

  const [link] = chainOf(cyd.n)
  assert.ok(link)
  const added = { handle: 'cyd', root: cyd.me.id, head: linkHash(link) }
  phone.send(bob.me, 'friend', { ...added, root: ada.me.id })
  await until(() => bob.n.refused.added)
  phone.send(bob.me, 'friend', added)
  await untilFriend(bob, 'cyd', 'sent')
  phone.send(bob.me, 'friend', { ...added, answer: 'pinned', name: 'Cyd' })
  assert.partialDeepStrictEqual(await untilFriend(bob, 'cyd'), { name: 'Cyd', via: 'phone' })
})

test('an invite is kept once it is given, and fixed once it is accepted', async (t) => {
  const { homes } = await testHomes(t, 'ada', 'bob')
  const [ada, bob] = homes
  const { body } = await ada.ask<{ made: MadeInvite }>('POST /tessary/invites', { group: {} })
  const { id, link } = body.made
  assert.match(link, /\/i\/ada#[^~]+~$/)
  assert.deepEqual(invitesOf(ada.n), [])

  const choice = { group: { name: ' Lake  trip ' } }
  await ada.ask(`POST /tessary/invites/${id}/choice`, choice)
  await acceptInvite(bob, body.made)
  await untilFriend(bob, 'ada')
  await until(() => groupsIn(bob.n).length === 1)
  assert.partialDeepStrictEqual(invitesOf(ada.n), [
    {
      group: { name: 'Lake trip', id: groupsIn(bob.n)[0]?.id },
      by: [{ handle: 'bob', root: bob.me.id }],
    },
  ])
  assert.equal((await ada.ask(`POST /tessary/invites/${id}/choice`, {})).status, 403)

  await ada.ask(`POST /tessary/invites/${id}/cancel`)
  const [cancelled] = invitesOf(ada.n)
  assert.deepEqual(
    { state: cancelled?.state, secret: cancelled?.secret, by: cancelled?.by.length },
    { state: 'cancelled', secret: undefined, by: 1 },
  )
  assert.equal((await ada.ask(`GET /tessary/invites/${id}`)).status, 404)
})
