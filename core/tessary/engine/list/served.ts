import { isRecord } from '#packages/contracts'
import { type ChainLink, verifyChain } from '#packages/contracts/tessary-crypto.ts'
import { call } from '../device/call.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** What is known already of a handle’s list. */
export interface KnownList {
  /** The id of its first device. */
  root: string
  /** The number of its newest link. */
  seq: number
}

/**
 * The links that the relay has for a handle, unchecked; undefined when it has none that can be
 * read. A handle that ended is free again: for it the relay answers 404
 * or the old list, and later a stranger’s. So what brings no news of a known list is looked up by
 * its root as well.
 */
export async function servedFor(
  n: FeatureState,
  handle: string,
  known?: KnownList,
): Promise<readonly ChainLink[] | undefined> {
  const { status, links } = await listAt(n, `/people/${encodeURIComponent(handle)}`)
  if (!known || (!links && status !== 404)) return links
  if (links && links.length > known.seq && beginsWith(links, known.root)) return links
  const rooted = await byRoot(n, known.root)
  return rooted && rooted.length >= known.seq ? rooted : links
}

/** A whole list by the id of its first device, checked; undefined when there is none that holds. */
export async function byRoot(
  n: FeatureState,
  root: string,
): Promise<readonly ChainLink[] | undefined> {
  const { links } = await listAt(n, `/chains/${encodeURIComponent(root)}`)
  return links && beginsWith(links, root) ? links : undefined
}

function beginsWith(links: readonly ChainLink[], root: string): boolean {
  return verifyChain(links).ok && links[0]?.devices[0]?.id === root
}

async function listAt(n: FeatureState, path: string) {
  try {
    const { status, body } = await call(n, 'GET', path)
    const chain = status === 200 && isRecord(body) ? body.chain : undefined
    return { status, links: Array.isArray(chain) ? (chain as ChainLink[]) : undefined }
  } catch {
    return { status: 0 }
  }
}
