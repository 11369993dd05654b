import { isRecord, kindOfOffer, nameOf } from '#packages/contracts'
import {
  type ChainKind,
  type ChainLink,
  type DevicePublic,
  isDevicePublic,
  joinProof,
} from '#packages/contracts/tessary-crypto.ts'
import { call } from '../device/call.ts'
import { deviceForm, deviceSystem } from '../device/form.ts'
import { secretOf } from '../device/key.ts'
import { deviceOf } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import type { DeviceRecord } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Joining } from '../types/pairing.ts'
import { endJoining, refuseJoining } from './end-joining.ts'
import { JOIN_SAYS } from './join-says.ts'
import { readOnHead } from './read-on-head.ts'

/** Offers this device to the computer that began the pairing, which the relay describes. */
export async function answerPairing(
  n: FeatureState,
  joining: Joining,
  { person, purpose, mac }: Record<string, unknown>,
) {
  const { handle } = joining
  const refuse = (why: string) => refuseJoining(n, joining, why)
  if (person !== handle) return refuse(JOIN_SAYS.handle(String(person), handle))
  if (purpose !== 'device') return refuse(JOIN_SAYS.purpose)
  if (!isComputer(mac)) return refuse(JOIN_SAYS.notOnList(handle))
  const from = madeBy(joining)
  if (from && mac.id !== from) return refuse(JOIN_SAYS.notFrom)

  const read = await readOnHead(n, handle, mac)
  if (n.joining !== joining) return
  if ('head' in read) return offerDevice(n, joining, mac, read.links)
  if (read.why === 'list') refuse(JOIN_SAYS.list)
  if (read.why === 'notOnList') refuse(JOIN_SAYS.notOnList(handle))
}

/** Tells that computer of this device, with the proof that it knows the pairing’s secret. */
export async function offerDevice(
  n: FeatureState,
  joining: Joining,
  { id, signPub, sealPub, name }: DevicePublic & { name?: unknown },
  links: readonly ChainLink[],
) {
  const secret = await secretOf(n).catch(() => undefined)
  const ownDevice = deviceOf(n)
  if (!secret || !ownDevice || !joining.secret || n.joining !== joining) return
  // Kept before it goes: if the answer is lost, that computer may sign this device in all the same.
  joining.mac = { id, signPub, sealPub, name: nameOf(name) ?? '' }
  joining.chain = links

  const { hash, handle } = joining
  const answer = await call(n, 'POST', '/pair/offer', {
    by: 'link',
    hash,
    proof: joinProof(secret, {
      purpose: joining.copied ? 'computer' : 'device',
      handle,
      mac: id,
      device: ownDevice.id,
      secret: joining.secret,
    }),
    device: { id: ownDevice.id, signPub: ownDevice.signPub, sealPub: ownDevice.sealPub },
    name: ownDevice.name,
    ...sortOf(n, joining, ownDevice),
  }).catch(() => undefined)
  if (!answer || n.joining !== joining) return
  const { status, body } = answer
  if (status === 409 && isRecord(body) && body.error === 'that device is already known') {
    return endJoining(n, joining, JOIN_SAYS.known)
  }
  if (status === 410) return endJoining(n, joining, JOIN_SAYS.expired)
  const isTaken =
    status === 200 &&
    isRecord(body) &&
    body.hash === hash &&
    isRecord(body.mac) &&
    body.mac.id === id
  if (!isTaken) return endJoining(n, joining, JOIN_SAYS.ended)

  joining.state = 'pasted'
  joining.v = links.length + 1
  log(
    n,
    joining.machine
      ? 'this machine offered itself by its join'
      : joining.copied
        ? 'this computer offered itself by the computer’s link pasted here'
        : 'this Mac offered itself by its link',
  )
  changed(n)
}

/** As what this device comes onto the list. */
export function kindOfJoining(n: FeatureState, joining: Joining, here: DeviceRecord): ChainKind {
  return kindOfOffer('link', sortOf(n, joining, here).form)
}

/** The id of the computer that made what was given to this device, when that is known beforehand. */
export function madeBy({ machine, copied }: Joining): string | undefined {
  return (machine ?? copied)?.from
}

function sortOf(n: FeatureState, { machine }: Joining, here: DeviceRecord) {
  if (machine) return { form: 'compute' as const, system: 'linux' as const }
  return { form: here.form ?? deviceForm(n), system: here.system ?? deviceSystem(n) }
}

function isComputer(value: unknown): value is DevicePublic & { name?: unknown } {
  return isRecord(value) && isDevicePublic(value as unknown as DevicePublic)
}
