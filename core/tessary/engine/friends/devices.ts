import { type ChainDevice, type ChainLink, canSealTo } from '#packages/contracts/tessary-crypto.ts'

/** A person’s devices that can read what is sealed to them: computers, phones and browsers. */
export function sealable({ devices }: ChainLink): ChainDevice[] {
  return devices.filter(({ kind }) => canSealTo(kind))
}

export function computersOn({ devices }: ChainLink): ChainDevice[] {
  return devices.filter(({ kind }) => kind === 'mac')
}

/** "one Mac" */
export function countOfMacs(macs: number): string {
  return macs === 1 ? 'one Mac' : `${macs} Macs`
}
