import type { TestContext } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { inEngine } from '#packages/engine'
import { type FakePhone, fakePhone } from '../../../tests/fakes/phone.ts'
import { type FakeRelay, fakeRelay } from '../../../tests/fakes/relay.ts'
import { AREAS } from './areas.ts'
import { call } from './device/call.ts'
import { ensureDevice } from './device/key.ts'
import { chainOf, trustedOf, writeChain, writePerson, writePhones } from './device/records.ts'
import { writeSettings } from './device/settings.ts'
import { takeHandle } from './joining/take-handle.ts'
import { reconcile } from './link/reconcile.ts'
import { change, listed, postLink, rootLink } from './list/change.ts'
import { start, stop } from './start.ts'
import { testHome } from './test-home.ts'

/** What hasn’t happened by then won’t. */
const LATE_MS = 60_000

/**
 * A home for each handle, all on one relay. Their engines run in this process, in memory.
 *
 *     const { relay, homes } = await testHomes(t, 'ada', 'bob')
 *     const [ada, bob] = homes
 *     const phone = await testPhone(ada, relay)
 *     await until(() => relay.isOn(ada.me.id))
 */
export async function testHomes<const Handles extends readonly string[]>(
  t: TestContext,
  ...handles: Handles
) {
  const relay = await fakeRelay()
  t.after(() => relay.close())
  const homes = await Promise.all(handles.map((handle) => homeOn(t, relay, handle)))
  return { relay, homes: homes as { [Place in keyof Handles]: HomeOnRelay } }
}

export type HomeOnRelay = Awaited<ReturnType<typeof homeOn>>

async function homeOn(t: TestContext, relay: FakeRelay, handle: string) {
  const home = await emptyHome(t, relay)
  const { n } = home
  const link = await rootLink(n, handle)
  const { status } = await call(n, 'POST', '/people', { handle, link }, { signed: true })
  if (status !== 201) throw new Error(`the relay refused @${handle}: ${status}`)
  writePerson(n, { handle, made: n.sw.now() })
  writeChain(n, [link])
  reconcile(n)
  const [me] = link.devices
  if (!me) throw new Error('a list begins with a device')
  return { ...home, me }
}

/** A home on that relay which has no handle yet. */
export async function emptyHome(t: TestContext, relay: FakeRelay) {
  const home = await testHome(t)
  const { n } = home
  Object.assign(n.sw, { fetch, backoff: { first: 20, most: 200 }, poll: 20 })
  writeSettings(n, { origin: relay.origin })
  return {
    ...home,
    /** The app stops, as when the engine does. */
    stop: () => inEngine(n.e, () => stop(n)),
    start: () => inEngine(n.e, () => start(n, AREAS)),
  }
}

/** Another computer of a home’s person, which that one has signed in. */
export async function testComputer(t: TestContext, { n }: HomeOnRelay, relay: FakeRelay) {
  const home = await emptyHome(t, relay)
  const { device } = await ensureDevice(home.n)
  const { id, signPub, sealPub } = device
  const me = { id, signPub, sealPub, kind: 'mac' as const }
  const { link } = await change(n, (head) => [...listed(head), me], postLink(n))
  if (!link) throw new Error('the relay refused the computer')
  takeHandle(home.n, link.handle, chainOf(n))
  reconcile(home.n)
  reconcile(n)
  n.on.signedIn(me)
  return { ...home, me }
}

/** A phone that a home has taken on its list, connected. */
export async function testPhone(
  { n }: { n: HomeOnRelay['n'] },
  relay: FakeRelay,
  name = 'Phone',
): Promise<FakePhone> {
  const phone = fakePhone(relay, { name })
  const web = { ...phone.device, kind: 'web' as const }
  const { link } = await change(n, (head) => [...listed(head), web], postLink(n))
  if (!link) throw new Error('the relay refused the phone')
  writePhones(n, [...trustedOf(n), { ...phone.device, name, joined: n.sw.now() }])
  reconcile(n)
  await until(() => relay.isOn(link.by))
  await phone.comeOn(link.handle)
  return phone
}

/** Waits for something that happens by itself. */
export async function until(holds: () => unknown, what = String(holds)) {
  for (const late = Date.now() + LATE_MS; Date.now() < late; await wait(5)) {
    if (holds()) return
  }
  throw new Error(`it never came to ${what}`)
}
