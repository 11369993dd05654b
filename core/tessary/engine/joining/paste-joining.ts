import { badInput, isRecord, readPasted } from '#packages/contracts'
import {
  type ChainLink,
  type DevicePublic,
  isDevicePublic,
  pairHash,
} from '#packages/contracts/tessary-crypto.ts'
import { call, unexpected } from '../device/call.ts'
import { ensureDevice } from '../device/key.ts'
import { originOf, sameServer } from '../device/settings.ts'
import { changed, log } from '../device/told.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Joining } from '../types/pairing.ts'
import { adoptOwn } from './adopt-own.ts'
import { offerDevice } from './offer-device.ts'
import { poll, pollLater } from './poll-joining.ts'
import { readOnHead } from './read-on-head.ts'
import { holdJoining } from './start-joining.ts'
import { checkNoHandle, handleTyped } from './typed-handle.ts'

/** Why a text that was pasted to join a handle doesn’t. */
const LINK_SAYS = {
  none: 'That isn’t a link from Add a device. On a computer of yours, open Add a device, pick a computer and copy its link.',
  square:
    'That is a square’s link, for a phone. On a computer of yours, pick a computer in Add a device for a link to paste here.',
  mac: 'That is a link a new computer shows, to paste on a computer of yours. Paste the one Add a device makes there.',
  friend:
    'That is an invite to be friends, never a device. It goes in Add a friend once you are in.',
  server: (theirs: string, ours: string) =>
    `That link is for another Tessary server (${theirs}) than this computer’s (${ours}).`,
  self: 'That is this computer’s own link.',
  handle: (theirs: string, mine: string) =>
    `That link is from a computer of @${theirs}, not @${mine}.`,
  gone: 'That link ran out or was used. Make a new one in Add a device.',
  ended: 'That link was ended on the computer that made it. Make a new one in Add a device.',
  taken: 'Another computer pasted that link already. Make a new one in Add a device.',
  notOnList: (handle: string) => `The computer that made that link isn’t on @${handle}’s list.`,
  list: (handle: string) =>
    `@${handle}’s list of devices doesn’t hold together, so nothing was sent.`,
}

/** Joins a handle by the link that one of its computers made. */
export async function pasteJoining(n: FeatureState, typed: string, text: string): Promise<void> {
  checkNoHandle(n)
  const handle = handleTyped(typed)
  const link = readPasted(text)
  if (link.kind !== 'computer') throw badInput(LINK_SAYS[link.kind])
  const ours = originOf(n)
  if (!sameServer(link.origin, ours)) {
    throw badInput(LINK_SAYS.server(new URL(link.origin).host, new URL(ours).host))
  }
  const { device } = await ensureDevice(n)
  if (link.mac === device.id) throw badInput(LINK_SAYS.self)
  const hash = pairHash(link.secret)
  const current = sameJoining(n, link.secret, handle)
  if (current) return poll(n, current)
  // An Accept may have come after this home had stopped waiting for it.
  if (await adoptOwn(n, handle)) return

  const maker = await makerOf(n, hash, handle, link.mac).catch((error: unknown) => {
    if (!sameJoining(n, link.secret, handle)) throw error
  })
  // Pressed twice, the other press may have been quicker.
  const meanwhile = sameJoining(n, link.secret, handle)
  if (meanwhile) return poll(n, meanwhile)
  if (!maker) return

  const joining: Joining = {
    handle,
    secret: link.secret,
    hash,
    state: 'waiting',
    busy: true,
    copied: { from: link.mac },
  }
  await holdJoining(n, joining)
  log(n, 'a computer’s link was pasted here')
  changed(n)
  try {
    await offerDevice(n, joining, maker.mac, maker.links)
  } finally {
    joining.busy = false
    pollLater(n, joining)
  }
}

/** The joining by that very link, if one is under way. */
function sameJoining(n: FeatureState, secret: string, handle: string): Joining | undefined {
  const { joining } = n
  const isSame = joining?.secret === secret && joining.handle === handle
  return isSame && joining.copied ? joining : undefined
}

/** The computer that made the link, and the list that it is on. */
interface Maker {
  mac: DevicePublic & { name?: unknown }
  links: readonly ChainLink[]
}

async function makerOf(n: FeatureState, hash: string, handle: string, id: string): Promise<Maker> {
  const mac = await linkMaker(n, hash, handle, id)
  const read = await readOnHead(n, handle, mac)
  if ('head' in read) return { mac, links: read.links }
  throw badInput(read.why === 'list' ? LINK_SAYS.list(handle) : LINK_SAYS.notOnList(handle))
}

/** The computer that made the link, if its pairing still waits for a device. */
async function linkMaker(n: FeatureState, hash: string, handle: string, id: string) {
  const answer = await call(n, 'GET', `/pair/${hash}`)
  const { status, body } = answer
  if (status === 404) throw badInput(LINK_SAYS.gone)
  if (status !== 200 || !isRecord(body)) throw unexpected('GET /pair/:hash', answer)
  const { state, joined, pairing } = body
  if (joined || state === 'expired') throw badInput(LINK_SAYS.gone)
  if (state === 'refused') throw badInput(LINK_SAYS.ended)
  if (state === 'offered') throw badInput(LINK_SAYS.taken)
  if (!isRecord(pairing)) throw badInput(LINK_SAYS.gone)
  const { person, purpose } = pairing
  if (person !== handle) throw badInput(LINK_SAYS.handle(String(person), handle))
  const mac = pairing.mac as DevicePublic & { name?: unknown }
  if (purpose !== 'device' || !isRecord(mac) || !isDevicePublic(mac) || mac.id !== id) {
    throw badInput(LINK_SAYS.notOnList(handle))
  }
  return mac
}
