import type { ChainLink } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../../types/feature-state.ts'

export type Fresh =
  | { head: ChainLink }
  /** Refused, and why. */
  | { why: string }
  /** Their list ended: the last link with devices, and the one that ended it. */
  | { left: ChainLink; link: ChainLink }

/** Reads a person’s list again; undefined when the relay gave no answer that tells anything. */
export async function fresh(
  _n: FeatureState,
  _handle: string,
  _root: string,
  _held: ChainLink,
): Promise<Fresh | undefined> {
  throw new Error('not here yet')
}
