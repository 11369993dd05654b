import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { Hono } from 'hono'
import { TESSARY_THEME } from '#packages/contracts'
import { firstLink, signLink } from '#packages/contracts/tessary-crypto.ts'
import { ownCaller } from '#packages/engine'
import { deviceOf, macsOf, phonesOf, writeChain } from '../device/records.ts'
import { change, listed, postLink } from '../list/change.ts'
import { testDevice } from '../test-home.ts'
import { testComputer, testHomes, testPhone, until } from '../test-homes.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { heardFrom } from './heard.ts'
import { send } from './send.ts'

async function withPhone(t: TestContext) {
  const { relay, homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const phone = await testPhone(ada, relay, 'Pixel')
  t.after(phone.close)
  // As the relay tells of it, and in answer to its own.
  for (const _ of [1, 2]) assert.equal((await phone.next('hello')).body.kind, 'mac')
  return { ...ada, relay, phone }
}

/** What a home sends again, in the order in which it is asked to. */
function resentBy(n: FeatureState) {
  const resent: (string | undefined)[] = []
  n.on.resend = (device) => void resent.push(device)
  return resent
}

test('a phone and this computer say hello each time that it comes on', async (t) => {
  const { n, phone, me } = await withPhone(t)
  phone.send(me, 'hello', { kind: 'phone', name: ' Ann’s \n phone ', browser: 'Firefox' })
  await until(() => phonesOf(n)[0]?.browser)
  phone.send(me, 'hello', { kind: 'phone', name: '  ', form: 'tablet' })
  await until(() => phonesOf(n)[0]?.form === 'tablet')
  const { name, browser } = phonesOf(n)[0] ?? {}
  assert.deepEqual({ name, browser }, { name: 'Ann’s phone', browser: 'Firefox' })

  phone.close()
  await until(() => n.presence.get(phone.device.id)?.on === false)
  assert.ok(n.off.has(phone.device.id))
  const resent = resentBy(n)
  await phone.comeOn('ada')
  await until(() => n.presence.get(phone.device.id)?.greeted)
  assert.deepEqual({ resent: resent[0], off: n.off.size }, { resent: phone.device.id, off: 0 })
})

test('the person’s computers tell each other what they are called', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada')
  const [{ n }] = homes
  const other = await testComputer(t, homes[0], relay)
  for (const [here, there] of [
    [n, other.n],
    [other.n, n],
  ] as const) {
    const { name, form } = deviceOf(there) ?? {}
    await until(() => macsOf(here)[0]?.name)
    assert.partialDeepStrictEqual(macsOf(here), [{ name, form }])
  }
})

test('of what the relay says at once of a device, the last word counts', async (t) => {
  const { n, phone } = await withPhone(t)
  const { id } = phone.device
  await until(() => n.presence.get(id)?.on)
  const words: string[] = []
  n.on.tell = ({ kind }) => void words.push(kind)
  for (let at = 0; at < 100; at++) void n.on.down({ presence: id, on: at % 2 === 0 })
  await until(() => !n.presence.get(id)?.on)
  assert.deepEqual(words, ['off'])
})

test('a frame is taken once, and from no phone that left the list', async (t) => {
  const { n, relay, phone, me } = await withPhone(t)
  relay.drop('rate', ({ kind }) => kind === 'request')
  for (const id of ['a', 'b']) {
    phone.send(me, 'request', { id, method: 'GET', path: '/tessary/island' })
  }
  const requests = () => relay.frames.filter(({ kind }) => kind === 'request')
  await until(() => requests().length === 2)
  const [first, second] = requests()
  const told: string[] = []
  n.on.tell = ({ kind }) => void told.push(kind)

  await n.on.down(first)
  await n.on.down(first)
  assert.deepEqual(
    { told, refused: n.refused },
    { told: ['request', 'response'], refused: { replay: 1 } },
  )

  await change(n, (head) => listed(head).filter(({ id }) => id !== phone.device.id), postLink(n))
  await n.on.down(second)
  assert.deepEqual(
    { told: told.length, known: n.presence.has(phone.device.id) },
    { told: 2, known: false },
  )
})

test('the first frame of a device that was off has it get what it is owed, once', async (t) => {
  const { n, relay, phone } = await withPhone(t)
  const resent = resentBy(n)
  for (const device of ['bob', 'bob', 'eve', 'bob']) heardFrom(n, device)
  assert.deepEqual(resent, ['bob', 'eve'])

  const heal = relay.drop('off', ({ kind }) => kind === 'event')
  const lost: number[] = []
  n.on.droppedFrame = (number) => void lost.push(number)
  n.friendsOn.set(phone.device.id, { on: true, seen: 1 })
  const number = send(n, phone.device, 'event', { at: 1, events: [] })
  await until(() => n.off.has(phone.device.id))
  assert.equal(n.friendsOn.get(phone.device.id)?.on, false)
  heal()
  // The home may have had something of its own to tell meanwhile.
  assert.ok(number !== undefined && lost.includes(number))
  heardFrom(n, phone.device.id)
  heardFrom(n, phone.device.id)
  assert.deepEqual({ resent, off: n.off.size }, { resent: ['bob', 'eve', phone.device.id], off: 0 })

  n.on.resend = () => assert.fail('a chat can’t be read')
  assert.doesNotThrow(() => heardFrom(n, 'cleo'), 'the frame that showed it would be lost')
})

test('what the relay refused as too much goes again after pauses that grow', async (t) => {
  const { n, relay, phone } = await withPhone(t)
  const waits: number[] = []
  const { after } = n.e
  t.mock.method(n.e, 'after', (ms: number, what: string, work: () => unknown) => {
    if (!what.includes('refused')) return after(ms, what, work)
    waits.push(ms)
    return after(0, what, work)
  })
  relay.drop('rate', ({ kind }) => kind === 'event')
  const resent = resentBy(n)
  n.on.resend = (device) => {
    resent.push(device)
    if (resent.length < 3) send(n, phone.device, 'event', { at: 1, events: [] })
  }
  n.on.resend(phone.device.id)
  await until(() => resent.length === 3)
  assert.deepEqual(waits, [2_000, 4_000])
})

/** Settings, as far as the link asks it. */
function playSettings(n: FeatureState) {
  const asked: unknown[] = []
  const app = new Hono()
  app.get('/settings/themes/shared', (c) => c.json({ theme: TESSARY_THEME, at: 5, mine: [{}] }))
  app.post('/settings/themes/:what', async (c) => {
    asked.push({ by: ownCaller(c)?.app, ...(await c.req.json()) })
    return c.json({ taken: true, theme: null })
  })
  n.app = app as never
  return asked
}

test('the shared theme goes to a phone as it comes on, and when it is another', async (t) => {
  const { n, phone, me, e } = await withPhone(t)
  playSettings(n)
  const isTheme = (body: { events: { what?: string }[] }) => body.events[0]?.what === 'theme'
  phone.send(me, 'hello', { kind: 'phone', name: 'Pixel' })
  const { body } = await phone.next('event', isTheme)
  assert.deepEqual(body.events, [
    { kind: 'app', app: 'tessary', what: 'theme', theme: TESSARY_THEME, at: 5 },
  ])

  const changes = { kind: 'app', app: 'settings', what: 'themes' } as const
  e.events.emit(changes)
  e.events.flush()
  const other = { ...TESSARY_THEME, look: 'dark' }
  const app = new Hono()
  app.get('/settings/themes/shared', (c) => c.json({ theme: other }))
  n.app = app as never
  e.events.emit(changes)
  e.events.flush()
  const { body: next } = await phone.next('event', isTheme)
  assert.equal(next.events[0].theme.look, 'dark')
})

test('a phone picks the theme, and the one that began the list hands over its own once', async (t) => {
  const { n, phone, ask } = await withPhone(t)
  const settingsCalls = playSettings(n)
  const pick = { id: 'night', at: 7, more: 1 }
  await ask('POST /tessary/themes/shared', pick, {
    origin: 'device',
    device: { id: phone.device.id, name: 'Pixel' },
  })
  assert.deepEqual(settingsCalls.splice(0), [{ by: 'tessary', id: 'night', at: 7 }])
  const fromWindow = await ask('POST /tessary/themes/shared', pick)
  const stranger = { origin: 'device', device: { id: 'stranger', name: 'Eve' } } as const
  const fromStranger = await ask('POST /tessary/themes/shared', pick, stranger)
  const notRoot = await ask('POST /tessary/handed/themes', {}, stranger)
  assert.deepEqual(
    [fromWindow.status, fromStranger.status, notRoot.status, settingsCalls.length],
    [404, 403, 403, 0],
  )

  const root = testDevice()
  const link = firstLink({ handle: 'ada', device: root, at: 1, lite: true })
  writeChain(n, [signLink(root.secret, link)])
  const hand = () =>
    ask(
      'POST /tessary/handed/themes',
      { mine: ['night'], using: 'night' },
      { origin: 'device', device: { id: root.id, name: 'Pixel' } },
    )
  const answers = await Promise.all([hand(), hand()])
  assert.deepEqual(
    answers.map(({ body }) => body),
    [{ taken: true }, { taken: true }],
  )
  assert.deepEqual(settingsCalls, [
    { by: 'tessary', from: 'Pixel', mine: ['night'], using: 'night' },
  ])
})
