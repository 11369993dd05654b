import { createHash } from 'node:crypto'
import { isRecord } from '../is-record.ts'
import {
  type DevicePublic,
  type DeviceSecret,
  isDevicePublic,
  sign,
  verify,
} from './device-keys.ts'
import { listBytes } from './encodings.ts'
import { isHandle } from './handles.ts'
import { isCount } from './is-count.ts'

/**
 * What a device on a list is: a computer, a phone or browser, the key of a recovery file, or
 * a container machine.
 */
export const CHAIN_KINDS = ['mac', 'web', 'recovery', 'machine'] as const
export type ChainKind = (typeof CHAIN_KINDS)[number]

export interface ChainDevice extends DevicePublic {
  kind: ChainKind
  /** The number of the link that added it: of two devices, the lower is the older. */
  since: number
}

/** One link of a handle’s chain: the whole list of its devices, signed by one of them. */
export interface ChainLink {
  v: 1
  handle: string
  /** From 1. */
  seq: number
  /** The hash of the link before, empty in the first. */
  prev: string
  /** The signer’s wall clock, in milliseconds. */
  at: number
  devices: ChainDevice[]
  /** The id of the device that signed it. */
  by: string
  sig: string
  /** The first link of a list that a phone began. */
  lite?: true
  /** The link that ends the handle. */
  ended?: true
}

export type UnsignedLink = Omit<ChainLink, 'sig'>

export const MACHINE_SAYS = { signs: 'a machine never signs a link' } as const

export const ENDED_SAYS = {
  noDevices: 'an ended link lists no device',
  notFirst: 'a chain doesn’t start ended',
  after: 'nothing follows an ended link',
  left: (who: string) => `${who} left the Tessary`,
  deleted: 'This handle was deleted',
} as const

export const LITE_SAYS = {
  rootWeb: 'a lite first link lists a web device',
  onlyFirst: 'only the first link says lite',
  keepsRoot: 'a lite link 2 keeps the lite root',
  rootSince: 'a lite link 2 makes the lite root’s since 2',
  oneMac: 'a lite link 2 adds one work device and nothing else',
} as const

export function canSign(kind: ChainKind): boolean {
  return kind === 'mac' || kind === 'recovery'
}

export function canSealTo(kind: ChainKind): boolean {
  return kind === 'mac' || kind === 'web'
}

/** Why a device of that kind can’t sign a link. */
export function neverSigns(kind: ChainKind): string {
  return kind === 'machine' ? MACHINE_SAYS.signs : 'a browser never signs a link'
}

export interface FirstLink {
  handle: string
  device: DevicePublic
  at: number
  /** The device is a phone. */
  lite?: boolean
}

export function firstLink({ handle, device, at, lite }: FirstLink): UnsignedLink {
  const devices = [listed(device, lite ? 'web' : 'mac', 1)]
  const link: UnsignedLink = { v: 1, handle, seq: 1, prev: '', at, devices, by: device.id }
  return lite ? { ...link, lite: true } : link
}

export interface NextLink {
  /** The whole list. A device that was on it stays what it was, whatever is said here. */
  devices: readonly (DevicePublic & { kind: ChainKind })[]
  by: string
  at: number
}

export function nextLink(head: ChainLink, { devices, by, at }: NextLink): UnsignedLink {
  const seq = head.seq + 1
  const list = devices.map((device) => {
    const before = head.devices.find(({ id }) => id === device.id)
    return listed(device, before?.kind ?? device.kind, before?.since ?? seq)
  })
  return { v: 1, handle: head.handle, seq, prev: linkHash(head), at, devices: list, by }
}

export function endLink(head: ChainLink, { by, at }: { by: string; at: number }): UnsignedLink {
  return { ...nextLink(head, { devices: [], by, at }), ended: true }
}

function listed({ id, signPub, sealPub }: DevicePublic, kind: ChainKind, since: number) {
  return { id, signPub, sealPub, kind, since }
}

export function signLink(secret: DeviceSecret, link: UnsignedLink): ChainLink {
  return { ...link, sig: sign(secret, linkBytes(link)) }
}

/** What a link’s signature covers. */
export function linkBytes(link: UnsignedLink): Uint8Array<ArrayBuffer> {
  return listBytes(['tessary.chain.v1', ...linkFields(link), ...linkMarks(link)])
}

/** What the next link, and the frames of the handle’s devices, name a link by. */
export function linkHash(link: ChainLink): string {
  const bytes = listBytes([
    'tessary.chain.hash.v1',
    ...linkFields(link),
    link.sig,
    ...linkMarks(link),
  ])
  return createHash('sha256').update(bytes).digest('hex')
}

function linkFields({ v, handle, seq, prev, at, devices, by }: UnsignedLink): unknown[] {
  const list = devices.map(({ id, signPub, sealPub, kind, since }) => [
    id,
    signPub,
    sealPub,
    kind,
    since,
  ])
  return [v, handle, seq, prev, at, list, by]
}

function linkMarks({ lite, ended }: UnsignedLink): unknown[] {
  return [...(lite ? [['lite', true]] : []), ...(ended ? [['ended', true]] : [])]
}

export type Held = { ok: true } | { ok: false; why: string }

const HOLDS: Held = { ok: true }

function held(why: string | undefined): Held {
  return why === undefined ? HOLDS : { ok: false, why }
}

/** Whether any value at all is a link; says nothing of who signed it. */
export function shapeOf(value: unknown): Held {
  return held(misshapen(value))
}

/** Whether a link may follow the one before it, or begin a chain. */
export function verifyLink(link: unknown, prev?: ChainLink): Held {
  const shape = shapeOf(link)
  if (!shape.ok) return shape
  const checked = link as ChainLink
  return held(prev ? refusedNextLink(checked, prev) : refusedFirstLink(checked))
}

export type VerifiedChain =
  | { ok: true; head: ChainLink }
  /** `seq` is the place of the first link that fails, from 1. */
  | { ok: false; seq: number; why: string }

export function verifyChain(links: unknown): VerifiedChain {
  let head: ChainLink | undefined
  for (const [place, link] of Array.isArray(links) ? links.entries() : []) {
    const checked = verifyLink(link, head)
    if (!checked.ok) return { ok: false, seq: place + 1, why: checked.why }
    head = link as ChainLink
  }
  return head ? { ok: true, head } : { ok: false, seq: 1, why: 'no links' }
}

/** Whether a list begins with all that is held: else one of the two is a fork. */
export function extendsChain(known: readonly ChainLink[], next: readonly ChainLink[]): boolean {
  return known.every((link, place) => {
    const other = next[place]
    return other !== undefined && linkHash(link) === linkHash(other)
  })
}

function misshapen(link: unknown): string | undefined {
  if (!isRecord(link)) return 'not a link'
  const { v, handle, seq, prev, at, by, sig, lite, ended, devices } = link
  if (v !== 1) return 'not a link of this version'
  if (!isHandle(handle)) return 'no handle'
  if (!isCount(seq, 1)) return 'no number'
  if (typeof prev !== 'string' || !/^([0-9a-f]{64})?$/.test(prev)) return 'no previous hash'
  if (!isCount(at, 0)) return 'no time'
  if (typeof by !== 'string' || typeof sig !== 'string') return 'not signed'
  if (lite !== undefined && lite !== true) return 'a lite mark that isn’t true'
  if (ended !== undefined && ended !== true) return 'an ended mark that isn’t true'
  if (!Array.isArray(devices)) return 'the list is empty'
  if (ended) return devices.length > 0 ? ENDED_SAYS.noDevices : undefined
  if (devices.length === 0) return 'the list is empty'

  const ids = new Set<unknown>()
  for (const device of devices) {
    const why = misshapenDevice(device, seq)
    if (why) return why
    if (ids.has(device.id)) return 'a device listed twice'
    ids.add(device.id)
  }
  return undefined
}

function misshapenDevice(device: unknown, seq: number): string | undefined {
  if (!isRecord(device)) return 'a device without its keys'
  const { id, signPub, sealPub, kind, since } = device
  if (typeof id !== 'string' || typeof signPub !== 'string' || typeof sealPub !== 'string') {
    return 'a device without its keys'
  }
  if (!isDevicePublic({ id, signPub, sealPub })) return 'a device whose keys aren’t its id'
  if (!CHAIN_KINDS.includes(kind as ChainKind)) return 'a device of no kind'
  if (!isCount(since, 1) || since > seq) return 'a device added at no link'
  return undefined
}

function refusedFirstLink(link: ChainLink): string | undefined {
  const [device, ...others] = link.devices
  if (link.ended) return ENDED_SAYS.notFirst
  if (link.seq !== 1) return 'a chain starts at 1'
  if (link.prev !== '') return 'the first link follows nothing'
  if (!device || others.length > 0) return 'the first link lists one device'
  if (link.lite && device.kind !== 'web') return LITE_SAYS.rootWeb
  if (!link.lite && device.kind !== 'mac') return 'the first device is a work device'
  if (link.by !== device.id) return 'the first link is signed by its device'
  return badlySignedLink(link, device)
}

function refusedNextLink(link: ChainLink, prev: ChainLink): string | undefined {
  if (prev.ended) return ENDED_SAYS.after
  if (link.lite !== undefined) return LITE_SAYS.onlyFirst
  if (link.handle !== prev.handle) return 'another handle'
  if (link.seq !== prev.seq + 1) return `not the next link (${prev.seq + 1})`
  if (link.prev !== linkHash(prev)) return 'it doesn’t follow the link before it'
  const signer = prev.devices.find(({ id }) => id === link.by)
  if (!signer) return 'signed by a device that wasn’t on the list'

  // A phone that began the list signs once, to let the first computer in.
  if (!link.ended && prev.seq === 1 && prev.lite) return refusedLiteSecond(link, signer)
  if (!canSign(signer.kind)) return neverSigns(signer.kind)
  const forged = badlySignedLink(link, signer)
  if (forged || link.ended) return forged
  return refusedList(link, prev, signer)
}

function refusedLiteSecond(link: ChainLink, root: ChainDevice): string | undefined {
  const forged = badlySignedLink(link, root)
  if (forged) return forged
  const rootEntry = link.devices.find(({ id }) => id === root.id)
  if (!rootEntry) return LITE_SAYS.keepsRoot
  if (!sameKeys(rootEntry, root)) return 'a device kept changed'
  if (rootEntry.since !== 2) return LITE_SAYS.rootSince
  const [added, ...others] = link.devices.filter((device) => device !== rootEntry)
  const oneMac = added?.kind === 'mac' && added.since === 2 && others.length === 0
  return oneMac ? undefined : LITE_SAYS.oneMac
}

/** What a signer may not do to the list: change a device, backdate one, remove an older one. */
function refusedList(link: ChainLink, prev: ChainLink, signer: ChainDevice): string | undefined {
  const before = new Map(prev.devices.map((device) => [device.id, device]))
  for (const device of link.devices) {
    const was = before.get(device.id)
    if (was && !(sameKeys(device, was) && device.since === was.since)) {
      return 'a device kept changed'
    }
    if (!was && device.since !== link.seq) return 'a device added is added at this link'
    before.delete(device.id)
  }
  const removed = [...before.values()]
  const older = signer.kind !== 'recovery' && removed.some(({ since }) => since < signer.since)
  return older ? 'a device can’t remove an older one' : undefined
}

function sameKeys(a: ChainDevice, b: ChainDevice): boolean {
  return a.signPub === b.signPub && a.sealPub === b.sealPub && a.kind === b.kind
}

function badlySignedLink(link: ChainLink, signer: ChainDevice): string | undefined {
  const holds = verify(signer.signPub, linkBytes(link), link.sig)
  return holds ? undefined : 'the signature doesn’t hold'
}
