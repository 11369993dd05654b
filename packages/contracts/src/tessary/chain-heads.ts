import type { ChainDevice, ChainLink } from './chain.ts'

/*
 * What a verified chain says of its handle now.
 */

export function headOf(links: readonly ChainLink[]): ChainLink | undefined {
  return links.at(-1)
}

export function isEnded(links: readonly ChainLink[]): boolean {
  return headOf(links)?.ended === true
}

/** The link with the last devices that the handle has, or had before it ended. */
export function lastListed(links: readonly ChainLink[]): ChainLink | undefined {
  return isEnded(links) ? links.at(-2) : headOf(links)
}

/** The phone that began the list, until a computer is on it. */
export function liteRootOf(links: readonly ChainLink[]): ChainDevice | undefined {
  const [first] = links
  const head = headOf(links)
  if (!first?.lite || !head || head.devices.some(({ kind }) => kind === 'mac')) return undefined
  return head.devices.find(({ id }) => id === first.devices[0]?.id)
}

/** The same of a head alone: only the first link tells that a phone began the list. */
export function liteHeadRoot(head: ChainLink): ChainDevice | undefined {
  return head.seq === 1 ? liteRootOf([head]) : undefined
}

/** Who takes what is meant for the person’s computers: these, or the phone that has none yet. */
export function workDevicesOf(head: ChainLink): ChainDevice[] {
  const computers = head.devices.filter(({ kind }) => kind === 'mac')
  const root = liteHeadRoot(head)
  return computers.length === 0 && root ? [root] : computers
}
