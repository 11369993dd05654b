import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { PAIR_DIGITS_TAKEN, PAIR_MS } from '#packages/contracts'
import { joinProof, makeDeviceKey } from '#packages/contracts/tessary-crypto.ts'
import { fakePhone } from '../../../../tests/fakes/phone.ts'
import { chainOf, ownOthers } from '../device/records.ts'
import { change, listed, postLink } from '../list/change.ts'
import { type HomeOnRelay, testHomes, testPhone, until } from '../test-homes.ts'
import type { Pairing } from '../types/pairing.ts'
import type { pairingView } from './pairing-view.ts'

async function ada(t: TestContext) {
  const { relay, homes } = await testHomes(t, 'ada')
  return { relay, home: homes[0] }
}

function pairingShown({ n }: HomeOnRelay) {
  return n.on.view().pairing as NonNullable<ReturnType<typeof pairingView>>
}

/** A phone that offered itself by the square, or by the digits. */
async function offered(t: TestContext, by: 'square' | 'digits' = 'square') {
  const { relay, home } = await ada(t)
  const phone = fakePhone(relay, { name: 'Pixel', browser: 'Firefox' })
  t.after(phone.close)
  await home.ask('POST /tessary/pair/start')
  const { link, digits } = pairingShown(home)
  await phone.offer(by === 'square' ? link : digits.replace(' ', ''))
  await until(() => home.n.pairing?.state === 'offered')
  return { relay, home, phone }
}

for (const way of ['square', 'digits'] as const) {
  test(`a phone joins by the ${way}, and is answered from then on`, async (t) => {
    const { home, phone } = await offered(t, way)
    const { name, by, browser, choices = [] } = pairingShown(home).offer ?? {}
    const hasIts = choices.includes(phone.device.id)
    assert.deepEqual(
      { name, by, browser, choices: new Set(choices).size, hasIts },
      { name: 'Pixel', by: way, browser: 'Firefox', choices: 4, hasIts: true },
    )
    const { status } = await home.ask('POST /tessary/pair/accept', {})
    await phone.joined()
    const { body } = await phone.ask('GET /tessary/island')
    assert.deepEqual(
      { status, state: pairingShown(home).state, here: body.devices[1].here },
      { status: 200, state: 'joined', here: true },
    )
  })
}

test('a flood of offers for pairings that nobody holds is mostly passed over', async (t) => {
  const { home } = await ada(t)
  let refusals = 0
  home.n.sw.fetch = async () => {
    refusals++
    return new Response()
  }
  const { device } = fakePhone({ origin: '' })
  const flood = () => {
    for (let at = 0; at < 100; at++) {
      void home.n.on.pairNews({
        hash: `${refusals} ${at}`,
        pair: 'offered',
        name: '',
        by: 'square',
        device,
      })
    }
  }
  flood()
  await until(() => refusals > 0)
  assert.equal(refusals, 4)
  await wait(0)
  flood()
  await until(() => refusals === 8)
})

test('another picture than the phone’s refuses it', async (t) => {
  const { home, phone } = await offered(t)
  const pick = pairingShown(home).offer?.choices?.find((id) => id !== phone.device.id)
  const { status, body } = await home.ask('POST /tessary/pair/accept', { pick })
  assert.deepEqual(
    { status, line: body.line, why: pairingShown(home).why, links: chainOf(home.n).length },
    {
      status: 403,
      line: 'That isn’t the picture on your device: nothing joined.',
      why: 'pick',
      links: 1,
    },
  )
  await assert.rejects(phone.joined(), /refused/)
})

for (const [when, status] of [
  ['at once', 200],
  ['when the relay is back', 503],
] as const) {
  test(`a phone whose acceptance was answered to nobody is taken in ${when}`, async (t) => {
    const { relay, home, phone } = await offered(t)
    home.n.sw.fetch = async (address, init) => {
      const answer = await fetch(address, init)
      if (!String(address).endsWith('/pair/accept')) return answer
      if (status === 503) relay.down()
      throw new Error('lost')
    }
    assert.equal((await home.ask('POST /tessary/pair/accept', {})).status, status)
    relay.up()
    await until(() => pairingShown(home).state === 'joined')
    await phone.joined()
    // What it asks before the computer is back would be lost.
    await phone.next('hello')
    assert.equal((await phone.ask('GET /tessary/island')).status, 200)
    assert.equal(relay.lists.get('ada')?.length, 2)
  })
}

test('a phone accepted right before the engine ended is taken in by the next start', async (t) => {
  const { home, phone } = await offered(t)
  const { n } = home
  home.stop()
  n.pairing = undefined
  const web = { ...phone.device, kind: 'web' as const }
  await change(n, (head) => [...listed(head), web], postLink(n))
  await home.start()
  await until(() => pairingShown(home)?.state === 'joined')
})

const SQUARE = { by: 'square', purpose: 'device' }
const COPIED = { by: 'link', form: 'macbook', purpose: 'computer' }
const PASTED = { by: 'link', form: 'macbook', purpose: 'device' }
const MACHINE = { by: 'link', form: 'compute', purpose: 'device' }
for (const [what, pairing, right, wrong] of [
  ['without a proof', {}, SQUARE, { proof: undefined }],
  ['that says digits, with a wrong proof', {}, SQUARE, { by: 'digits', proof: 'AAAA' }],
  ['by a link, for a phone', {}, SQUARE, { by: 'link' }],
  ['of a phone, for a computer', { computer: true }, COPIED, { form: 'phone' }],
  ['with another way’s proof', { computer: true }, COPIED, { purpose: 'device' }],
  ['of a computer, for a machine', { machine: true }, MACHINE, { form: 'macbook' }],
  ['of another computer than its link names', { link: true }, PASTED, { keys: makeDeviceKey() }],
] as [string, object, Record<string, unknown>, Record<string, unknown>][]) {
  test(`an offer ${what} is refused`, async (t) => {
    const { home } = await ada(t)
    const { n, me } = home
    await home.ask('POST /tessary/pair/start')
    const keys = makeDeviceKey()
    const link = 'link' in pairing ? { mac: keys.public.id, text: '' } : undefined
    const open = { ...(n.pairing as Pairing), ...pairing, link }

    async function stateAfter(offer: Record<string, unknown>) {
      n.pairing = open
      const { public: device, secret } = (offer.keys ?? keys) as typeof keys
      const proof = joinProof(secret, {
        purpose: offer.purpose as 'device' | 'computer',
        handle: 'ada',
        mac: me.id,
        device: device.id,
        secret: open.secret ?? '',
      })
      const { hash } = open
      await n.on.pairNews({ hash, pair: 'offered', name: 'New', device, proof, ...offer })
      return n.pairing.state
    }
    assert.equal(await stateAfter({ ...right, ...wrong }), 'refused')
    assert.equal(await stateAfter(right), 'offered')
  })
}

test('a pairing runs out by the clock, and its device can’t be accepted any more', async (t) => {
  const { home } = await offered(t)
  home.n.sw.wall = () => Date.now() + PAIR_MS + 1_000
  const { status, body } = await home.ask('POST /tessary/pair/accept', {})
  assert.deepEqual(
    { status, line: body.line, state: pairingShown(home).state },
    { status: 410, line: 'This pairing has run out.', state: 'expired' },
  )
})

test('a phone that comes for a replaced pairing hears that it ended', async (t) => {
  const { relay, home } = await ada(t)
  await home.ask('POST /tessary/pair/start')
  const { link } = pairingShown(home)
  await home.ask('POST /tessary/pair/start')
  const phone = fakePhone(relay)
  await phone.offer(link)
  await assert.rejects(phone.joined(), /refused/)
  assert.equal(pairingShown(home).state, 'open')
})

test('the relay’s refusals of a new pairing are told, or mended with other digits', async (t) => {
  const { relay, home } = await ada(t)
  const inUse = { error: PAIR_DIGITS_TAKEN }
  const answers: unknown[] = []
  for (const [status, said, times] of [
    [409, inUse, 1],
    [409, inUse, 2],
    [429, { retry: 1_500 }, 1],
  ] as const) {
    for (let refusals = 0; refusals < times; refusals++) relay.refuse('/pair/start', status, said)
    const answer = await home.ask('POST /tessary/pair/start')
    answers.push([answer.status, answer.body.fix])
  }
  assert.deepEqual(answers, [
    [200, undefined],
    [502, 'Try again in a minute.'],
    [429, 'Wait 2 seconds, then start the pairing again.'],
  ])
})

test('a phone removed while the relay is away is off at once, and off the list later', async (t) => {
  const { relay, home } = await ada(t)
  const phone = await testPhone(home, relay)
  relay.down()
  home.n.on.letGoCopies = () => assert.fail('a chat can’t be read')
  const { id } = phone.device
  const removed = await home.ask(`POST /tessary/devices/${id}/remove`)
  const again = await home.ask(`POST /tessary/devices/${id}/remove`)
  assert.deepEqual(
    { told: removed.body.told, again: again.status, left: ownOthers(home.n).length },
    { told: false, again: 404, left: 0 },
  )
  relay.up()
  await until(() => relay.lists.get('ada')?.length === 3)
  assert.deepEqual(
    relay.lists
      .get('ada')
      ?.at(-1)
      ?.devices.map((device) => device.id),
    [home.me.id],
  )
})
