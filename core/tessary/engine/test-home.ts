import { join } from 'node:path'
import type { TestContext } from 'node:test'
import type { ChainKind, ChainLink, DeviceSecret } from '#packages/contracts/tessary-crypto.ts'
import {
  firstLink,
  linkHash,
  makeDeviceKey,
  nextLink,
  publicOf,
  signLink,
} from '#packages/contracts/tessary-crypto.ts'
import { inEngine } from '#packages/engine'
import { type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import type { FetchLike } from '#packages/store'
import { ensureDevice } from './device/key.ts'
import { writePerson } from './device/records.ts'
import { tessary } from './tessary.ts'

/** The app as its engine starts it, with its state. No relay answers unless the test plays one. */
export async function testHome(t: TestContext, options: TestAppOptions = {}) {
  const app = await testApp(t, join(import.meta.dirname, '..'), options)
  const n = inEngine(app.e, tessary)
  n.sw.fetch = async () => {
    throw new Error('no relay')
  }
  return { ...app, n }
}

/** A home with that handle and a device of its own, which holds no list yet. */
export async function testPerson(t: TestContext, handle: string, options: TestAppOptions = {}) {
  const home = await testHome(t, options)
  const me = await ensureDevice(home.n)
  writePerson(home.n, { handle, made: 1 })
  return { ...home, me }
}

/** A device on a list, with the keys by which it signs. */
export function testDevice(kind: ChainKind = 'web', secret: DeviceSecret = makeDeviceKey().secret) {
  return { ...publicOf(secret), kind, secret }
}

export type TestDevice = ReturnType<typeof testDevice>

/** A list on which each step is all devices from then on, signed by the first of the step before. */
export function testList(handle: string, ...steps: TestDevice[][]): ChainLink[] {
  const links: ChainLink[] = []
  let signer: TestDevice | undefined
  for (const devices of steps) {
    const head = links.at(-1)
    signer ??= devices[0]
    if (!signer) throw new Error('a list begins with a device')
    const link = head
      ? nextLink(head, { devices, by: signer.id, at: 1 })
      : firstLink({ handle, device: signer, at: 1 })
    links.push(signLink(signer.secret, link))
    signer = devices[0]
  }
  return links
}

/** The device lists of a relay, in memory, and no more of it. */
export function listRelay(lists: Record<string, ChainLink[]> = {}) {
  /** What it answers to the next links, in place of taking them. */
  const refusals: { status: number; error: string }[] = []
  const posted: ChainLink[] = []

  const fetch: FetchLike = async (address, init) => {
    const [, what = '', name = ''] = new URL(String(address)).pathname.split('/')
    if (init?.method === 'GET') {
      const roots = Object.values(lists).find((links) => links[0]?.devices[0]?.id === name)
      const chain = what === 'people' ? lists[name] : roots
      return chain ? Response.json({ chain }) : Response.json({}, { status: 404 })
    }
    const { link } = JSON.parse(String(init?.body)) as { link: ChainLink }
    posted.push(link)
    const refusal = refusals.shift()
    if (refusal) return Response.json({ error: refusal.error }, { status: refusal.status })
    const list = lists[name] ?? []
    const head = list.at(-1)
    if ((head ? linkHash(head) : '') !== link.prev) {
      return Response.json({ error: 'the list moved on' }, { status: 409 })
    }
    lists[name] = [...list, link]
    return Response.json({})
  }

  return { fetch, lists, posted, refusals }
}
