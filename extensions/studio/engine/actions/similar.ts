import { notBuilt } from '../state/not-built.ts'
import type { Similar } from '../types/view.ts'

/** What looks like an item, the nearest first. It isn’t `ready` before it has a fingerprint. */
export function similar(item: string, most = 24): { ready: boolean; results: Similar[] } {
  return notBuilt('similar', item, most)
}
