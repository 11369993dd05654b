import { isRecord, nameOf } from '#packages/contracts'
import {
  type ChainLink,
  type DevicePublic,
  extendsChain,
  isDevicePublic,
} from '#packages/contracts/tessary-crypto.ts'
import { deviceOf, writeMacs } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { reconcile } from '../link/reconcile.ts'
import { checkedHead } from '../list/checked-head.ts'
import type { ComputerName } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Joining } from '../types/pairing.ts'
import { endJoining } from './end-joining.ts'
import { JOIN_SAYS } from './join-says.ts'
import { kindOfJoining, madeBy } from './offer-device.ts'
import { onHead } from './read-on-head.ts'
import { takeHandle } from './take-handle.ts'

/**
 * The pairing was accepted, as the relay says. The handle is this home’s only when its list names
 * this device, signed on by the computer that it was offered to.
 */
export function finishJoining(
  n: FeatureState,
  joining: Joining,
  { chain, person, macs }: Record<string, unknown>,
) {
  const { handle, machine, copied, mac } = joining
  const ownDevice = deviceOf(n)
  const by = mac?.id ?? madeBy(joining)
  if (!ownDevice || !by) return endJoining(n, joining, JOIN_SAYS.ended)
  const head = checkedHead(handle, chain)
  const links = chain as ChainLink[]
  if (!head || person !== handle || !extendsChain(joining.chain ?? [], links)) {
    return endJoining(n, joining, JOIN_SAYS.list)
  }
  const entry = onHead(head, ownDevice, kindOfJoining(n, joining, ownDevice))
  // A machine that was started again doesn’t know whether it had offered itself before.
  if (!entry) return endJoining(n, joining, machine && !mac ? JOIN_SAYS.used : JOIN_SAYS.notMe)
  if (links[entry.since - 1]?.by !== by) return endJoining(n, joining, JOIN_SAYS.notThem)

  writeMacs(n, namesFrom(n, macs, head, ownDevice))
  takeHandle(n, handle, links, joining)
  joining.state = 'joined'
  joining.v = entry.since
  joining.secret = undefined
  const v = `v${entry.since}`
  log(
    n,
    machine
      ? `joined as @${handle} by its join, signed in by the device that made it as ${v}`
      : copied
        ? `joined as @${handle} by a computer’s link pasted here, signed in by that computer as ${v}`
        : `joined as @${handle}, signed in by another Mac as ${v}`,
  )
  reconcile(n)
  changed(n)
}

/** What the person’s other computers are called. */
function namesFrom(
  n: FeatureState,
  macs: unknown,
  head: ChainLink,
  here: DevicePublic,
): ComputerName[] {
  const computers = Array.isArray(macs) ? macs.filter(isNamed) : []
  return computers
    .filter((computer) => computer.id !== here.id && onHead(head, computer, 'mac'))
    .map(({ id, signPub, sealPub, name }) => ({
      id,
      signPub,
      sealPub,
      name: nameOf(name) ?? '',
      joined: n.sw.now(),
    }))
}

function isNamed(value: unknown): value is DevicePublic & { name?: unknown } {
  return isRecord(value) && isDevicePublic(value as unknown as DevicePublic)
}
