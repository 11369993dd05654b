import { isRecord } from '#packages/contracts'
import {
  type ChainDevice,
  type ChainLink,
  verifyChain,
} from '#packages/contracts/tessary-crypto.ts'
import { call, unexpected } from '../device/call.ts'
import { deviceOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** The list that the relay has under a handle, unchecked; undefined when the handle is nobody’s. */
export async function servedList(
  n: FeatureState,
  handle: string,
): Promise<readonly ChainLink[] | undefined> {
  const answer = await call(n, 'GET', `/people/${encodeURIComponent(handle)}`)
  if (answer.status === 404) return undefined
  if (answer.status !== 200) throw unexpected('GET /people/:handle', answer)
  const { body } = answer
  return isRecord(body) && Array.isArray(body.chain) ? (body.chain as ChainLink[]) : []
}

/** The head of a list that holds together and is that handle’s. */
export function checkedHead(handle: string, links: unknown): ChainLink | undefined {
  const checked = verifyChain(links)
  return checked.ok && checked.head.handle === handle ? checked.head : undefined
}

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
