import { notBuilt } from '../not-built.ts'
import type { SideThread } from '../types/tabs.ts'

/** The chat beside a tab, as the window shows it. */
export function toolThread(address: string): SideThread {
  return notBuilt('a side chat', address)
}
