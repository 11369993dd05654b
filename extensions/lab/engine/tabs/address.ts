import { notBuilt } from '../not-built.ts'
import type { OpenTabs, TabThing } from '../types/tabs.ts'

/** What a tab’s address names, if anything. */
export function tabThing(address: string): TabThing | undefined {
  return notBuilt('a tab’s address', address)
}

/** The tab’s place in the window. */
export function hashOfTab(address: string): string {
  return notBuilt('a tab’s place in the window', address)
}

/** Reads a stored list of tabs: what names nothing, or stands there twice, is left out. */
export function tabsFrom(value: unknown): OpenTabs {
  return notBuilt('a list of tabs', value)
}
