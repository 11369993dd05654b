import type { ChainKind, ChainLink, DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import type { RelayAnswer } from '../device/call.ts'
import type { FeatureState } from '../types/feature-state.ts'

export type ListedDevice = DevicePublic & { kind: ChainKind }

export interface Changed {
  answer: RelayAnswer
  /** The new head; undefined when the relay refused it. */
  link?: ChainLink
  /** The list was like that already. */
  same?: true
}

/**
 * Changes the person’s device list. `devices` gives the wanted list and `post` hands the signed link
 * to the relay; both are asked a second time when the list moved meanwhile. It waits its turn itself:
 * never call it within `serial`.
 */
export async function change(
  n: FeatureState,
  devices: (head: ChainLink) => readonly ListedDevice[],
  post: (link: ChainLink) => Promise<RelayAnswer>,
): Promise<Changed> {
  throw new Error(`not here yet: ${[n.started, devices, post]}`)
}

/** The head or, for a home from before there were lists, its first one; waits for no turn. */
export async function ensureChain(n: FeatureState): Promise<ChainLink | undefined> {
  throw new Error(`not here yet: ${n.started}`)
}
