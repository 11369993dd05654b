import { isEnded, liteRootOf } from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../device/records.ts'
import { checkedHead } from '../list/checked-head.ts'
import { servedList } from '../list/served.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { ownIn } from './own-in.ts'
import { handleTyped } from './typed-handle.ts'

export interface HandleCheck {
  free: boolean
  /** Its list names this very device. */
  yours?: true
  /** A phone began it, and can let this computer in. */
  lite?: true
}

/** Which ways are open to a handle. */
export async function handleCheck(n: FeatureState, typed: string): Promise<HandleCheck> {
  const handle = handleTyped(typed)
  const links = await servedList(n, handle)
  if (!links) return { free: true }
  if (!personOf(n) && ownIn(n, handle, links)) return { free: true, yours: true }
  if (!checkedHead(handle, links)) return { free: false }
  if (isEnded(links)) return { free: true }
  return liteRootOf(links) ? { free: false, lite: true } : { free: false }
}
