import type { ChainDevice, ChainLink } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf } from '../device/records.ts'
import { checkedHead } from '../list/checked-head.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** This device, as the head of that handle’s list has it. */
export function ownIn(
  n: FeatureState,
  handle: string,
  links: readonly ChainLink[],
): ChainDevice | undefined {
  const ownDevice = deviceOf(n)
  return checkedHead(handle, links)?.devices.find(
    ({ id, signPub, sealPub, kind }) =>
      id === ownDevice?.id &&
      signPub === ownDevice.signPub &&
      sealPub === ownDevice.sealPub &&
      (kind === 'mac' || kind === 'machine'),
  )
}
