import { isDeviceSystem, isRecord, isWorkForm, present } from '#packages/contracts'
import {
  type ChainDevice,
  type ChainLink,
  type DevicePublic,
  headOf,
  isDevicePublic,
  linkHash,
  verifyChain,
} from '#packages/contracts/tessary-crypto.ts'
import { ownFile, removeFile } from '../own-file.ts'
import type {
  ComputerName,
  DeviceRecord,
  OtherComputer,
  Person,
  TrustedPhone,
} from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'

/*
 * This device, its person and their other devices, as the home holds them. What counts as a device
 * of the person’s is what the held list says, less what was taken off here and the relay hasn’t
 * heard of yet.
 */

export function deviceOf(n: FeatureState): DeviceRecord | undefined {
  return deviceFile(n).read()
}

export function writeDevice(n: FeatureState, device: DeviceRecord) {
  deviceFile(n).write(device)
}

export function personOf(n: FeatureState): Person | undefined {
  return personFile(n).read()
}

export function writePerson(n: FeatureState, person: Person) {
  personFile(n).write(person)
}

/** The links of the held list, the first one first; empty when none is held. */
export function chainOf(n: FeatureState): readonly ChainLink[] {
  return chainFile(n).read() ?? []
}

export function writeChain(n: FeatureState, links: readonly ChainLink[]) {
  chainFile(n).write(links)
}

export function headHashOf(n: FeatureState): string | undefined {
  const head = headOf(chainOf(n))
  return head && linkHash(head)
}

/** Devices taken off the list here, while the relay didn’t take the new list. */
export function unsignedOf(n: FeatureState): readonly string[] {
  return unsignedFile(n).read() ?? []
}

export function writeUnsigned(n: FeatureState, ids: readonly string[]) {
  if (ids.length > 0) unsignedFile(n).write(ids)
  else removeFile(n, UNSIGNED)
}

/** The phones that this computer signed in, also those that have left the list since. */
export function trustedOf(n: FeatureState): readonly TrustedPhone[] {
  return trustedFile(n).read() ?? []
}

export function writePhones(n: FeatureState, phones: readonly TrustedPhone[]) {
  trustedFile(n).write(phones)
}

/** The phones that this computer answers. */
export function phonesOf(n: FeatureState): TrustedPhone[] {
  const off = unsignedOf(n)
  const head = headOf(chainOf(n))
  return trustedOf(n).filter(
    ({ id }) => !off.includes(id) && (!head || head.devices.some((device) => device.id === id)),
  )
}

export function macNamesOf(n: FeatureState): readonly ComputerName[] {
  return namesFile(n).read() ?? []
}

export function writeMacs(n: FeatureState, names: readonly ComputerName[]) {
  namesFile(n).write(names)
}

/** The person’s other computers and their container machines. */
export function macsOf(n: FeatureState): OtherComputer[] {
  const names = macNamesOf(n)
  return othersOf(n)
    .filter(({ kind }) => kind === 'mac' || kind === 'machine')
    .map(({ id, signPub, sealPub, since, kind }) => {
      const computerName = names.find((computer) => computer.id === id)
      const { name = '', form, system, joined } = computerName ?? {}
      const machine = kind === 'machine' ? (true as const) : undefined
      return { id, signPub, sealPub, name, since, ...present({ form, system, joined, machine }) }
    })
}

/** The other computers, phones and browsers that this computer talks to as the person’s own. */
export function ownOthers(n: FeatureState): ChainDevice[] {
  return othersOf(n).filter(({ kind }) => kind === 'mac' || kind === 'web')
}

export function machinesOf(n: FeatureState): ChainDevice[] {
  return othersOf(n).filter(({ kind }) => kind === 'machine')
}

function othersOf(n: FeatureState): ChainDevice[] {
  const ownId = deviceOf(n)?.id
  const off = unsignedOf(n)
  const { devices = [] } = headOf(chainOf(n)) ?? {}
  return devices.filter(({ id }) => id !== ownId && !off.includes(id))
}

const UNSIGNED = 'unsigned.json'

function deviceFile(n: FeatureState) {
  return ownFile<DeviceRecord>(n, 'device.json', (json) => {
    if (!hasKeys(json) || typeof json.name !== 'string') return undefined
    const { form, system, ...device } = json as object as DeviceRecord
    return {
      ...device,
      ...(isWorkForm(form) && { form }),
      ...(isDeviceSystem(system) && { system }),
    }
  })
}

function personFile(n: FeatureState) {
  return ownFile(n, 'person.json', (json) =>
    isRecord(json) && typeof json.handle === 'string' ? (json as unknown as Person) : undefined,
  )
}

function chainFile(n: FeatureState) {
  return ownFile<readonly ChainLink[]>(n, 'chain.json', (json) =>
    verifyChain(json).ok ? (json as ChainLink[]) : undefined,
  )
}

function unsignedFile(n: FeatureState) {
  return ownFile<readonly string[]>(n, UNSIGNED, (json) =>
    Array.isArray(json) ? json.filter((id) => typeof id === 'string') : undefined,
  )
}

function trustedFile(n: FeatureState) {
  return ownFile(n, 'trusted.json', devicesIn<TrustedPhone>)
}

function namesFile(n: FeatureState) {
  return ownFile(n, 'computers.json', devicesIn<ComputerName>)
}

/** One entry that is none must not cost the others. */
function devicesIn<Device extends DevicePublic>(json: unknown): readonly Device[] | undefined {
  return Array.isArray(json) ? json.filter(hasKeys).map((device) => device as Device) : undefined
}

function hasKeys(json: unknown): json is DevicePublic & Record<string, unknown> {
  return isRecord(json) && isDevicePublic(json as unknown as DevicePublic)
}
