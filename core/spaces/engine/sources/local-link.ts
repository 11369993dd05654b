import { isLocalHost } from '#packages/os'
import { hostOf, isLink } from '#packages/spaces'

/**
 * Why only the person’s own press may add an address: spaces read such links plainly, so whoever
 * adds one reads what only this computer can reach. Undefined for any other.
 */
export async function localLink(address: string): Promise<string | undefined> {
  if (!isLink(address) || !(await isLocalHost(hostOf(address)))) return undefined
  return `${hostOf(address)} is an address of this computer or its own network.`
}
