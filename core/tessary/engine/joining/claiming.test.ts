/*
 * Tests how a home gets its handle against a fake relay and a fake phone: by claiming it, by
 * finding itself on a list after an answer was lost, and by a phone's yes. Most tests break one
 * step on purpose and then wait until the home's own records show the outcome. What is joined in
 * the background is awaited with until, since the request may return earlier.
 */
import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { firstLink, nextLink, signLink } from '#packages/contracts/tessary-crypto.ts'
import { fakePhone } from '../../../../tests/fakes/phone.ts'
import { fakeRelay } from '../../../../tests/fakes/relay.ts'
import { chainOf, personOf, phonesOf } from '../device/records.ts'
import { removeFile } from '../own-file.ts'
import { testDevice } from '../test-home.ts'
import { emptyHome, testHomes, until } from '../test-homes.ts'
import { readLite } from './lite-ask.ts'

/**
 * An empty home with a relay of its own; the relay is closed when the test ends.
 */
async function newHome(t: TestContext) {
  const relay = await fakeRelay()
  t.after(() => relay.close())
  const home = await emptyHome(t, relay)
  // A copy of the environment, so the setting doesn't leak into process.env and other tests.
  home.n.sw.env = { ...process.env, TESSARY_DEVICE_FORM: 'desktop' }
  return { relay, home }
}

test('a home claims a free handle once', async (t) => {
  const { relay } = await testHomes(t, 'ada')
  const { ask, n } = await emptyHome(t, relay)
  // Gives the handle held after a success and the error line after a refusal, so both fit in one
  // list of results.
  const join = async (handle: string) => {
    const { status, body } = await ask('POST /tessary/join', { handle })
    return status === 200 ? personOf(n)?.handle : body.line
  }
  assert.deepEqual(
    [(await ask('GET /tessary/handle/ada')).body, (await ask('GET /tessary/handle/bob')).body],
    [{ free: false }, { free: true }],
  )
  assert.deepEqual(
    [
      await join('a b'),
      await join('ada'),
      await join(' @Bob '),
      await join('bob'),
      await join('eve'),
    ],
    [
      'A handle is 3 to 24 lower-case letters, digits, dots or underscores, starting with a letter or a digit.',
      '@ada is taken.',
      'bob',
      'bob',
      'This home is in the Tessary already, as @bob. A handle is never changed.',
    ],
  )
  // The home must hold the same list that the relay keeps.
  assert.deepEqual(chainOf(n), relay.lists.get('bob'))
})

// Three ways to the same end. Each one starts after the claim reached the relay but its answer did
// not come back.
for (const [how, after] of [
  ['asked for again', async ({ ask }) => void (await ask('POST /tessary/join', { handle: 'ada' }))],
  [
    'once another is asked for',
    async ({ ask }) => {
      // Asking for bob makes the home look for its earlier claim first, so it ends up as ada and
      // bob is refused.
      const { body } = await ask('POST /tessary/join', { handle: 'bob' })
      assert.match(body.line ?? '', /as @ada\. A handle is never changed/)
    },
  ],
  [
    'at the next start',
    async (home) => {
      home.stop()
      await home.start()
    },
  ],
] as [string, (home: Awaited<ReturnType<typeof emptyHome>>) => Promise<void>][]) {
  test(`a handle whose answer was lost is found ${how}`, async (t) => {
    const { relay, home } = await newHome(t)
    // The relay records the claim and loses only the reply: the home sees a 503 and has no handle,
    // though the list exists.
    relay.loseAnswer('/people')
    const lost = await home.ask('POST /tessary/join', { handle: 'ada' })
    assert.deepEqual([lost.status, personOf(home.n)], [503, undefined])
    const { body } = await home.ask('GET /tessary/handle/ada')
    // The handle counts as free for this home, since the list under it names this very device.
    assert.deepEqual(body, { free: true, yours: true })
    await after(home)
    await until(() => personOf(home.n)?.handle === 'ada')
  })
}

test('a handle whose record was lost comes back by its list', async (t) => {
  const { homes } = await testHomes(t, 'ada')
  const [{ n, stop, start }] = homes
  stop()
  // With the record gone, the handle can come only from the remembered claims or from the list
  // kept here, and adoptClaim tries both.
  removeFile(n, 'person.json')
  await start()
  await until(() => personOf(n)?.handle === 'ada')
})

test('the phone that began a handle lets a computer in', async (t) => {
  const { relay, home } = await newHome(t)
  const phone = fakePhone(relay, { name: 'Pixel' })
  t.after(phone.close)
  await phone.begin('ada')
  const { body } = await home.ask('GET /tessary/handle/ada')
  const answer = await home.ask('POST /tessary/join/lite', { handle: 'ada' })
  assert.deepEqual(
    { body, state: answer.body.state },
    { body: { free: false, lite: true }, state: 'asked' },
  )
  await phone.letIn()
  await until(() => personOf(home.n))
  const view = await home.ask('GET /tessary/join/lite')
  // The phone's own link is version 1 and the one that adds this computer is version 2, hence v is
  // 2.
  assert.deepEqual(
    { state: view.body.state, v: view.body.v, phones: phonesOf(home.n).map(({ id }) => id) },
    { state: 'joined', v: 2, phones: [phone.device.id] },
  )
})

test('a phone’s yes that the relay lost is found on the list', async (t) => {
  const { relay, home } = await newHome(t)
  const phone = fakePhone(relay)
  t.after(phone.close)
  await phone.begin('ada')
  await home.ask('POST /tessary/join/lite', { handle: 'ada' })
  // The yes is dropped on its way, although the phone has put the computer on the list; the home
  // has to find that out by reading the list.
  relay.drop('rate', ({ from }) => from === phone.device.id)
  await phone.letIn()
  await until(() => personOf(home.n)?.handle === 'ada')
})

test('a phone’s yes to a computer that had stopped asking counts when it asks again', async (t) => {
  const { relay, home } = await newHome(t)
  const phone = fakePhone(relay)
  t.after(phone.close)
  await phone.begin('ada')
  await home.ask('POST /tessary/join/lite', { handle: 'ada' })
  // Stopping sooner could mean that the ask never reached the relay, and the phone would have
  // nothing to answer.
  await until(() => relay.frames.length > 0)
  await home.ask('POST /tessary/join/lite/stop')
  await phone.letIn()
  // askLite looks for this device on the list before it asks anew, so this answer is 'joined' at
  // once instead of 'asked'.
  const { body } = await home.ask('POST /tessary/join/lite', { handle: 'ada' })
  assert.deepEqual(
    { state: body.state, v: body.v, handle: personOf(home.n)?.handle },
    { state: 'joined', v: 2, handle: 'ada' },
  )
})

test('a phone that is off is asked again, and its no ends the ask', async (t) => {
  const { relay, home } = await newHome(t)
  const phone = fakePhone(relay)
  t.after(phone.close)
  await phone.begin('ada')
  phone.close()
  // Waits until the relay counts the phone as off, so that the first ask finds nobody there.
  await until(() => !relay.isOn(phone.device.id))
  await home.ask('POST /tessary/join/lite', { handle: 'ada' })
  await until(() => relay.frames.length > 0)
  await phone.comeOn('ada')
  await phone.letIn(false)
  await until(() => home.n.lite?.state === 'refused')
  // A refusal also has to close the guest link, not only change the state.
  assert.equal(home.n.lite?.link?.isOpen(), false)
})

test('a list that another phone began doesn’t stand in for the one that was read', async (t) => {
  const { relay, home } = await newHome(t)
  const phone = fakePhone(relay)
  t.after(phone.close)
  await phone.begin('ada')
  await home.ask('POST /tessary/join/lite', { handle: 'ada' })
  const { lite, secret } = home.n
  // Builds a correctly signed list for the same handle that does name this Mac, by its real
  // secret. Only the phone that began it differs from the one that was asked.
  const stranger = testDevice('web')
  const first = signLink(
    stranger.secret,
    firstLink({ handle: 'ada', device: stranger, at: 1, lite: true }),
  )
  const devices = [stranger, testDevice('mac', secret)]
  const next = nextLink(first, { devices, by: stranger.id, at: 1 })
  // Set before signing, so that the signature covers it: both devices count as added by the second
  // link.
  for (const device of next.devices) device.since = 2
  relay.lists.set('ada', [first, signLink(stranger.secret, next)])
  assert.ok(lite?.asked)
  await readLite(home.n, lite, lite.asked)
  // The ask stays open and no handle is taken, although the device is on the list that was served.
  assert.deepEqual([lite.state, personOf(home.n)], ['asked', undefined])
})

// Two ways of joining as ada are under way when bob is claimed; taking bob has to clear them both.
test('a handle taken meanwhile ends what was asked for another', async (t) => {
  const { relay, home } = await newHome(t)
  const phone = fakePhone(relay)
  t.after(phone.close)
  await phone.begin('ada')
  await home.ask('POST /tessary/join/lite', { handle: 'ada' })
  await home.ask('POST /tessary/join/link', { handle: 'ada' })
  await home.ask('POST /tessary/join', { handle: 'bob' })
  assert.deepEqual(
    { lite: home.n.lite, joining: home.n.joining },
    { lite: undefined, joining: undefined },
  )
})
