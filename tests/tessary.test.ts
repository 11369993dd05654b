import assert from 'node:assert/strict'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { fakePhone } from './fakes/phone.ts'
import { type FakeRelay, fakeRelay } from './fakes/relay.ts'
import { startEngine } from './running-engine.ts'
import { scratchHome } from './scratch-home.ts'

/** What hasn’t happened by then won’t. */
const LATE_MS = 30_000
const VARIABLES = {
  TESSARY_SECRETS_KEY: 'a key of thirty-two letters or more',
  // In a container it would be a machine.
  TESSARY_DEVICE_FORM: 'macbook',
}
const ONE_HANDLE = 'This home is in the Tessary already, as @ada. A handle is never changed.'

// biome-ignore lint/suspicious/noExplicitAny: the view is read as the window reads it.
type View = any

async function fakeRelayFor(t: TestContext) {
  const relay = await fakeRelay()
  t.after(() => relay.close())
  return relay
}

/** A Mac’s engine, whose home is on that relay. A new one has no handle yet. */
async function home(t: TestContext, relay: FakeRelay, folder = scratchHome()) {
  const engine = await startEngine(t, folder, VARIABLES)
  const press = async (path: string, body: object = {}) => {
    const answer = await engine.ask<View>('POST', `/tessary${path}`, body)
    return { status: answer.status, view: answer.body }
  }
  const view = async () => (await engine.ask<View>('GET', '/tessary')).body
  await press('/settings', { origin: relay.origin })

  return {
    ...engine,
    folder,
    press,
    view,
    /** The view, once it is so. */
    async until(holds: (view: View) => unknown): Promise<View> {
      for (const late = Date.now() + LATE_MS; ; await wait(20)) {
        const state = await view()
        if (await holds(state)) return state
        if (Date.now() > late) throw new Error(`never ${holds}: ${JSON.stringify(state)}`)
      }
    },
  }
}

test('another computer comes into a handle by a pasted link and its picture', async (t) => {
  const relay = await fakeRelayFor(t)
  const [ada, other] = await Promise.all([home(t, relay), home(t, relay)])

  const joined = await ada.press('/join', { handle: ' @Ada ' })
  assert.deepEqual({ handle: joined.view.handle, v: joined.view.chain.v }, { handle: 'ada', v: 1 })
  const second = await ada.press('/join', { handle: 'bob' })
  assert.deepEqual(
    { status: second.status, line: second.view.line },
    { status: 403, line: ONE_HANDLE },
  )

  const { view } = await ada.press('/pair/computer')
  await other.press('/join/paste', { handle: 'ada', link: view.pairing.link })
  const { offer } = (await ada.until(({ pairing }) => pairing.offer)).pairing
  assert.equal(offer.choices.length, 4)
  const blind = await ada.press('/pair/accept')
  assert.deepEqual(
    { status: blind.status, state: (await ada.view()).pairing.state },
    { status: 403, state: 'offered' },
  )
  await ada.press('/pair/accept', { pick: offer.id })

  const there = await other.until(({ macs, came }) => macs[0]?.on && came)
  const here = await ada.until(({ macs }) => macs[0]?.on)
  assert.deepEqual([here.macs[0].id, there.macs[0].id], [there.device.id, here.device.id])
})

test('a phone reads what phones may, until it is taken off the list', async (t) => {
  const relay = await fakeRelayFor(t)
  const ada = await home(t, relay)
  await ada.press('/join', { handle: 'ada' })
  const { view } = await ada.press('/pair/start')
  const phone = fakePhone(relay, { name: 'Pixel' })
  await phone.offer(view.pairing.digits.replace(' ', ''))
  await ada.until(({ pairing }) => pairing.offer)
  await ada.press('/pair/accept')
  await phone.joined()

  for (const route of ['GET /tessary/island?x=1', 'GET /tessary', 'POST /tessary/pair/machine']) {
    const { status, body } = await phone.ask(route)
    assert.deepEqual({ status, body }, { status: 404, body: { error: 'no such route' } }, route)
  }
  const { body: island } = await phone.ask('GET /tessary/island')
  assert.equal(island.devices.find(({ here }: View) => here).name, 'Pixel')
  const tooBig = await phone.ask('POST /tessary/uploads', { data: '', size: 4 * 1024 ** 2 + 1 })
  assert.equal(tooBig.status, 413)

  relay.down()
  const removed = await ada.press(`/devices/${phone.device.id}/remove`)
  assert.deepEqual(
    { told: removed.view.told, phones: removed.view.phones },
    { told: false, phones: [] },
  )
  relay.up()
  await ada.until(({ chain }) => chain.v === 3)
  assert.deepEqual(
    relay.lists
      .get('ada')
      ?.at(-1)
      ?.devices.map(({ id }) => id),
    [removed.view.device.id],
  )
})

test('two friends chat, also while one is away, until one’s handle ends and nothing is left', async (t) => {
  const relay = await fakeRelayFor(t)
  const [ada, away] = await Promise.all([home(t, relay), home(t, relay)])
  await ada.press('/join', { handle: 'ada' })
  await away.press('/join', { handle: 'bob' })
  const { made } = (await ada.press('/invites')).view
  await ada.press(`/invites/${made.id}/given`)
  const { opened } = (await away.press('/friends/open', { link: made.link })).view
  await away.ask('POST', `/asks/${opened.ask}`, { value: 'yes' })
  for (const person of [ada, away]) {
    await person.until(({ friends }) => friends[0]?.state === 'pinned')
  }

  await away.stop()
  const message = await ada.press('/chats/bob/say', { words: 'hi' })
  assert.equal(message.view.msgs[0].marks.look, 'one')
  const bob = await home(t, relay, away.folder)
  await bob.until(({ chats }) => chats[0]?.unread === 1)
  const lookOf = async () =>
    (await ada.ask<View>('GET', '/tessary/chats/bob')).body.msgs[0].marks.look
  await ada.until(async () => (await lookOf()) === 'two')

  // A page would run beside the door’s token.
  const page = join(bob.folder, 'page.html')
  writeFileSync(page, '<script>alert(1)</script>')
  const sent = await bob.press('/chats/ada/say', { words: 'look', files: [page] })
  await ada.until(({ chats }) => chats[0]?.unread === 1)
  const { headers } = await ada.ask('GET', `/tessary/chats/bob/files/${sent.view.msgs[1].id}/0`)
  assert.deepEqual(
    [headers.get('content-disposition'), headers.get('x-content-type-options')],
    ["attachment; filename*=UTF-8''page.html", 'nosniff'],
  )

  await ada.press('/backup/place', { path: ada.folder })
  await ada.press('/backup/make')
  const account = await ada.press('/leave', { end: true })
  assert.deepEqual(
    { handle: account.view.handle, device: account.view.device },
    { handle: null, device: null },
  )
  const own = join(ada.folder, 'extensions/tessary')
  const remains = readdirSync(own, { recursive: true, withFileTypes: true })
  assert.deepEqual(
    remains.filter((entry) => entry.isFile()).map(({ name }) => name),
    ['state.json'],
  )
  // Frame numbers never go back, whoever uses this computer next.
  assert.deepEqual(Object.keys(JSON.parse(readFileSync(join(own, 'state.json'), 'utf8'))), [
    'nextN',
  ])
  await bob.until(({ friends }) => friends[0].ended === 'left')
})
