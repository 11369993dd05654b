import { type ChainLink, isEnded, lastListed } from '#packages/contracts/tessary-crypto.ts'
import { checkedHead, follows, rootOf } from '../../list/checked-head.ts'
import { servedFor } from '../../list/served.ts'
import type { FeatureState } from '../../types/feature-state.ts'

export type Fresh =
  | { head: ChainLink }
  /** Refused, and why. */
  | { why: string }
  /** Their list ended: the last link with devices, and the one that ended it. */
  | { left: ChainLink; link: ChainLink }

/**
 * Reads a person’s list again. What doesn’t follow the link that is held is refused; undefined when
 * the relay gave nothing that tells anything.
 */
export async function fresh(
  n: FeatureState,
  handle: string,
  root: string,
  held: ChainLink,
): Promise<Fresh | undefined> {
  const links = await servedFor(n, handle, { root, after: held, seq: held.seq })
  n.closed.throwIfAborted()
  if (!links) return undefined
  const head = checkedHead(handle, links, { after: held })
  if (!head) return { why: 'it doesn’t hold together' }
  if (rootOf(links) !== root) return { why: 'its first key isn’t the one pinned' }
  if (links.length < held.seq) return { why: 'it is older than the one pinned' }
  if (!follows(links, held)) return { why: 'it doesn’t follow the one pinned (a fork)' }
  return isEnded(links) ? { left: lastListed(links) ?? held, link: head } : { head }
}
