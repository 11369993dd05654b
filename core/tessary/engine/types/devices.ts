import type { DeviceSystem, WebForm, WorkForm } from '#packages/contracts'
import type { ChainDevice, DevicePublic } from '#packages/contracts/tessary-crypto.ts'

/** This computer. Its secret keys lie apart, in the keychain or a sealed file. */
export interface DeviceRecord extends DevicePublic {
  name: string
  form?: WorkForm
  system?: DeviceSystem
  made: number
}

/** Who this home is on the relay. */
export interface Person {
  handle: string
  made: number
}

/** A phone or browser that this computer answers. */
export interface TrustedPhone extends DevicePublic {
  name: string
  form?: WebForm
  browser?: string
  joined: number
}

/** What another computer of the person’s is called. */
export interface ComputerName extends DevicePublic {
  name: string
  form?: WorkForm
  system?: DeviceSystem
  joined: number
}

/** Another computer or container machine on the person’s list. */
export interface OtherComputer extends DevicePublic, Partial<Pick<ComputerName, 'joined'>> {
  /** Empty when it isn’t known. */
  name: string
  form?: WorkForm
  system?: DeviceSystem
  /** The number of the link that added it. */
  since: number
  machine?: true
}

/** Who sent a frame: a device of the person’s own, or a friend’s or group member’s. */
export interface Sender {
  device: DevicePublic & Partial<Pick<ChainDevice, 'kind'>>
  own: boolean
  /** The handle of the other person. */
  friend?: string
  /** Held on an admin’s word alone. */
  vouched?: boolean
}
