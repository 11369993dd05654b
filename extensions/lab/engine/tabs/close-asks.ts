import { notBuilt } from '../not-built.ts'
import type { CloseAsk } from '../types/tabs.ts'

/** What the window asks, in this order, before the tab closes. */
export async function closeAsks(address: string): Promise<CloseAsk[]> {
  return notBuilt('what is asked before a tab closes', address)
}
