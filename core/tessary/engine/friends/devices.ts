import { type ChainDevice, type ChainLink, canSealTo } from '#packages/contracts/tessary-crypto.ts'
import { howMany } from '../how-many.ts'

/** Nobody has so many. But a list may name any number, and each device costs a handshake. */
const MOST = 100

/** A person’s devices that can read what is sealed to them: computers, phones and browsers. */
export function sealable({ devices }: ChainLink): ChainDevice[] {
  return devices.filter(({ kind }) => canSealTo(kind)).slice(0, MOST)
}

export function computersOn({ devices }: ChainLink): ChainDevice[] {
  return devices.filter(({ kind }) => kind === 'mac').slice(0, MOST)
}

/** "one Mac" */
export function countOfMacs(macs: number): string {
  return howMany(macs, 'Mac')
}
