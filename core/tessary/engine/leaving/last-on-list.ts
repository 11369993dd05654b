import { headOf } from '#packages/contracts/tessary-crypto.ts'
import { chainOf, deviceOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Whether no other computer is on the person’s list; container machines don’t count. */
export function lastOnList(n: FeatureState): boolean {
  const ownId = deviceOf(n)?.id
  const devices = headOf(chainOf(n))?.devices ?? []
  return !devices.some(({ id, kind }) => kind === 'mac' && id !== ownId)
}
