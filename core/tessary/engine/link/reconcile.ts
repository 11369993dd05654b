import { headOf } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../background.ts'
import { keepAwake } from '../device/awake.ts'
import {
  chainOf,
  deviceOf,
  machinesOf,
  ownOthers,
  personOf,
  phonesOf,
  unsignedOf,
} from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { nobodyIsThere } from '../frames/heard.ts'
import { refetch } from '../list/refetch.ts'
import { serial } from '../list/serial.ts'
import { sync } from '../list/sync.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Link } from '../types/link.ts'
import { addressFor } from './address.ts'
import { makeLink } from './make-link.ts'

/** Brings the link in line with what needs it. To be called after every change of that. */
export function reconcile(n: FeatureState) {
  if (!n.started) return
  // Two computers with one device’s key would throw each other off the relay.
  const want = n.e.computer.isOwn() && isLinkNeeded(n)
  if (want) n.link ??= linkFor(n)
  n.link?.want(want)
  keepAwake(n)
}

/** Dials again, at a relay that may have another address. */
export function redial(n: FeatureState) {
  n.link?.want(false)
  n.link = undefined
  reconcile(n)
}

/** Whether this device isn’t on its person’s list any more. */
export function offHead(n: FeatureState): boolean {
  const ownDevice = deviceOf(n)
  const head = headOf(chainOf(n))
  return (
    ownDevice !== undefined &&
    head !== undefined &&
    !head.devices.some(({ id }) => id === ownDevice.id)
  )
}

function isLinkNeeded(n: FeatureState): boolean {
  if (!deviceOf(n) || !personOf(n) || offHead(n)) return false
  return (
    pairingIsOpen(n) ||
    phonesOf(n).length > 0 ||
    ownOthers(n).length > 0 ||
    machinesOf(n).length > 0 ||
    unsignedOf(n).length > 0 ||
    n.on.needsLink()
  )
}

/** A pairing’s news come on the link. */
export function pairingIsOpen({ pairing, sw }: FeatureState): boolean {
  if (!pairing || sw.wall() >= pairing.until) return false
  return pairing.state === 'open' || pairing.state === 'offered'
}

function linkFor(n: FeatureState): Link {
  return makeLink(n, {
    url: () => addressFor(n),
    onOpen() {
      log(n, 'connected')
      keepAwake(n)
      changed(n)
      void background(n, 'reading the list of devices', async () => {
        await sync(n)
        reconcile(n)
      })
      void background(n, 'bringing friends up to date', () => peopleUp(n))
      void background(n, 'handing over the backup’s key', () => n.on.backupOwed())
    },
    onMessage: (message) => void background(n, 'taking a message', () => n.on.down(message)),
    onClose() {
      log(n, 'disconnected')
      nobodyIsThere(n)
      keepAwake(n)
      changed(n)
      void background(n, 'reading the list of devices', async () => {
        await serial(n, () => refetch(n))
        reconcile(n)
      })
    },
    onEnded(_, opened) {
      if (opened) return
      void background(n, 'asking whether this device was removed', async () => {
        if (!(await n.on.checkRemoved())) return
        reconcile(n)
        changed(n)
      })
    },
  })
}

/** Brings friends up to date, and after them what rests on their devices. */
export async function peopleUp(n: FeatureState) {
  await n.on.friendsUp()
  await Promise.all([n.on.chatsUp(), n.on.groupsUp()])
}
