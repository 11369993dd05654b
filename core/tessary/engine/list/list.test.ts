import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { linkHash } from '#packages/contracts/tessary-crypto.ts'
import {
  chainOf,
  ownOthers,
  phonesOf,
  trustedOf,
  unsignedOf,
  writeChain,
  writePhones,
  writeUnsigned,
} from '../device/records.ts'
import { listRelay, type TestDevice, testDevice, testList, testPerson } from '../test-home.ts'
import { change, listed, postLink } from './change.ts'
import { readAgainFor } from './read-again.ts'
import { refetch } from './refetch.ts'
import { serial } from './serial.ts'
import { sync } from './sync.ts'

const phone = testDevice()
const tablet = testDevice()
const asPhone = ({ id, signPub, sealPub }: TestDevice) => ({
  id,
  signPub,
  sealPub,
  name: 'Phone',
  joined: 1,
})

async function ada(t: TestContext) {
  const home = await testPerson(t, 'ada')
  const relay = listRelay()
  home.n.sw.fetch = relay.fetch
  return { ...home, relay, me: testDevice('mac', home.me.secret) }
}

for (const [what, why, lists] of [
  ['with news', '', (me: TestDevice) => [[[me]], [[me], [me, phone]], 2]],
  [
    'that lacks a link',
    'it is an older list than this Mac’s',
    (me: TestDevice) => [[[me], [me, phone]], [[me]], 2],
  ],
  [
    'that went another way',
    'it doesn’t follow this Mac’s list (a fork)',
    (me: TestDevice) => [[[me], [me, phone]], [[me], [me, tablet]], 2],
  ],
  [
    'of strangers, with none held',
    'its first device isn’t this Mac',
    () => [[], [[testDevice('mac')]], 0],
  ],
  [
    'that another computer of ours began, with none held',
    '',
    (me: TestDevice) => {
      const first = testDevice('mac')
      return [[], [[first], [first, me]], 2]
    },
  ],
] as [string, string, (me: TestDevice) => [TestDevice[][], TestDevice[][], number]][]) {
  test(`a served list ${what} is ${why ? 'refused' : 'taken'}`, async (t) => {
    const { n, relay, me } = await ada(t)
    const [held, served, links] = lists(me)
    if (held.length > 0) writeChain(n, testList('ada', ...held))
    relay.lists.ada = testList('ada', ...served)
    const isTaken = (await refetch(n)) !== undefined
    assert.deepEqual(
      { fork: n.fork ?? '', taken: isTaken, links: chainOf(n).length },
      { fork: why, taken: why === '', links },
    )
  })
}

test('a handle that ended and is another’s now is known by its first device', async (t) => {
  const { n, relay, me } = await ada(t)
  const ours = testList('ada', [me], [me, phone])
  writeChain(n, ours.slice(0, 1))
  relay.lists.ada = testList('ada', [testDevice('mac')])
  relay.lists.before = ours
  assert.equal((await refetch(n))?.length, 2)
})

test('a change is signed again once when the list moved, and a list like that costs no call', async (t) => {
  const { n, relay, me } = await ada(t)
  relay.lists.ada = testList('ada', [me], [me, phone])
  writeChain(n, relay.lists.ada.slice(0, 1))
  const add = (device: TestDevice) =>
    change(n, (head) => [...listed(head).filter(({ id }) => id !== device.id), device], postLink(n))

  const moved = await add(tablet)
  const same = await add(tablet)
  assert.deepEqual(
    { v: moved.link?.seq, devices: moved.link?.devices.length, same: same.same },
    { v: 3, devices: 3, same: true },
  )
  assert.equal(relay.posted.length, 2)

  const error = 'the list moved on'
  relay.refusals.push({ status: 409, error }, { status: 409, error }, { status: 400, error: 'no' })
  const [twice, refused] = [await add(testDevice()), await add(testDevice())]
  assert.deepEqual(
    { twice: twice.answer.status, refused: refused.answer.status, posted: relay.posted.length },
    { twice: 409, refused: 400, posted: 5 },
  )
  assert.equal(chainOf(n).length, 3)
})

test('a home from before there were lists begins one with its phones', async (t) => {
  const { n, relay } = await ada(t)
  relay.lists.ada = []
  writePhones(n, [asPhone(phone), asPhone(tablet)])
  await sync(n)
  const added = chainOf(n)[1]?.devices.map(({ kind, since }) => `${kind} ${since}`)
  assert.deepEqual(added, ['mac 1', 'web 2', 'web 2'])
})

test('a device taken off while the relay was away is off at once, and off the list later', async (t) => {
  const { n, relay, me } = await ada(t)
  relay.lists.ada = testList('ada', [me], [me, phone, tablet])
  writeChain(n, relay.lists.ada)
  writePhones(n, [asPhone(phone)])
  writeUnsigned(n, [phone.id])
  assert.deepEqual(
    { phones: phonesOf(n), others: ownOthers(n).map(({ id }) => id) },
    {
      phones: [],
      others: [tablet.id],
    },
  )

  const later: (() => unknown)[] = []
  t.mock.method(n.e, 'after', (_ms: number, _what: string, work: () => unknown) => {
    later.push(work)
    return () => {}
  })
  n.link = { want() {}, send: () => true, isOpen: () => true, unsent: () => 0 }
  relay.refusals.push({ status: 500, error: 'busy' })
  await sync(n)
  assert.equal(unsignedOf(n).length, 1)
  await later.shift()?.()
  assert.deepEqual(
    { listed: relay.lists.ada?.at(-1)?.devices.length, trusted: trustedOf(n), left: unsignedOf(n) },
    { listed: 2, trusted: [], left: [] },
  )
})

test('a phone that another computer took off the list is trusted no more', async (t) => {
  const { n, relay, me } = await ada(t)
  relay.lists.ada = testList('ada', [me], [me, phone], [me])
  writeChain(n, relay.lists.ada.slice(0, 2))
  writePhones(n, [asPhone(phone)])
  n.presence.set(phone.id, { on: true, seen: 1 })
  await serial(n, () => refetch(n))
  assert.deepEqual({ trusted: trustedOf(n), on: n.presence.size }, { trusted: [], on: 0 })
})

test('a head that isn’t held is read for once, when the relay answers', async (t) => {
  const { n, relay, me } = await ada(t)
  relay.lists.ada = testList('ada', [me], [me, phone])
  writeChain(n, relay.lists.ada.slice(0, 1))
  let calls = 0
  const others = async () => ++calls > 0
  const newest = linkHash(relay.lists.ada[1] as (typeof relay.lists.ada)[0])
  n.sw.fetch = async () => assert.fail('away')
  assert.equal(await readAgainFor(n, newest), false)
  n.sw.fetch = relay.fetch
  assert.equal(await readAgainFor(n, newest, others), true)
  assert.equal(await readAgainFor(n, 'another', others), true)
  assert.equal(await readAgainFor(n, 'another', others), false)
  assert.equal(calls, 1)
})
