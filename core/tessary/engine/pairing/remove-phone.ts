import { TessaryError } from '#packages/contracts'
import { type ChainDevice, headOf } from '#packages/contracts/tessary-crypto.ts'
import { platformWords } from '#packages/os'
import { background } from '../background.ts'
import {
  chainOf,
  deviceOf,
  macNamesOf,
  phonesOf,
  trustedOf,
  unsignedOf,
  writeMacs,
  writeUnsigned,
} from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { reconcile } from '../link/reconcile.ts'
import { change, listed, postLink } from '../list/change.ts'
import { letGoDevices } from '../list/hold.ts'
import { removeLater } from '../list/sync.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { mayChangeList } from './may-change-list.ts'

const { computer } = platformWords()

/**
 * Takes a phone, another computer or a machine off the list; `told` says whether the relay took the
 * new list already.
 */
export async function removePhone(n: FeatureState, id: string): Promise<{ told: boolean }> {
  mayChangeList(n)
  checkRemovable(n, id)

  // Noted first: whatever happens from here on, the next connect takes it off the list.
  writeUnsigned(n, [...unsignedOf(n), id])
  // A lost phone must leave the list also when a chat can’t be read.
  void background(n, 'letting go of a removed device', () => letGoDevices(n, [id]))
  writeMacs(
    n,
    macNamesOf(n).filter((computer) => computer.id !== id),
  )
  log(n, `a device was removed (${id.slice(0, 8)})`)

  const isSigned = await signOffDevice(n, id)
  if (isSigned) {
    writeUnsigned(
      n,
      unsignedOf(n).filter((other) => other !== id),
    )
  } else {
    log(n, 'the server didn’t take the removal yet: it is signed again on the next connect')
    removeLater(n)
  }
  reconcile(n)
  changed(n)
  return { told: isSigned }
}

function checkRemovable(n: FeatureState, id: string) {
  const devices = headOf(chainOf(n))?.devices ?? []
  const ownDevice = devices.find((device) => device.id === deviceOf(n)?.id)
  const device = devices.find((other) => other.id === id)
  const canGo = device ? device !== ownDevice && device.kind !== 'recovery' : isPhone(n, id)
  if (!canGo || unsignedOf(n).includes(id)) {
    throw new TessaryError(`That device isn’t paired with this ${computer}.`, { status: 404 })
  }
  if (device && ownDevice && device.since < ownDevice.since)
    throw older(nameOfDevice(n, id), device)
}

/** A home from before there were lists has phones, and no list yet. */
function isPhone(n: FeatureState, id: string) {
  return phonesOf(n).some((phone) => phone.id === id)
}

function nameOfDevice(n: FeatureState, id: string): string | undefined {
  return [...macNamesOf(n), ...trustedOf(n)].find((device) => device.id === id)?.name || undefined
}

/** No list on which it did would hold. */
function older(name: string | undefined, { kind }: ChainDevice) {
  const who = name ?? (kind === 'web' ? 'That device' : 'That computer')
  return new TessaryError(
    `${who} is older on your list than this ${computer}, which can’t remove an older one.`,
    {
      fix:
        kind === 'mac'
          ? `Remove this ${computer} from ${name ?? 'that computer'} instead.`
          : 'Remove it on an older computer of yours, or with your recovery file.',
      status: 403,
    },
  )
}

async function signOffDevice(n: FeatureState, id: string): Promise<boolean> {
  try {
    const without = await change(
      n,
      (head) => listed(head).filter((device) => device.id !== id),
      postLink(n),
    )
    return without.link !== undefined
  } catch {
    return false
  }
}
