import { notBuilt } from '../not-built.ts'
import type { Side } from '../types/tabs.ts'

/** Who stands beside a tool’s or a file’s tab. Throws 404 for any other. */
export function sideOf(address: string): Side {
  return notBuilt('the agent beside a tab', address)
}
