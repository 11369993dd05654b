import { routeOf } from '#packages/ui'
import { tabThing } from './tab-rules.ts'

/** Where the screen’s pages are, under #/tessary. */
export const HOME = ''
export const ADD = 'add'
export const NEW_GROUP = 'new-group'
export const DEVICES = 'devices'

/** "friend:ada" stands at "friend/ada". */
export function placeOfTab(tab: string): string {
  return tab === 'self' ? tab : routeOf(...tab.split(':'))
}

/** The tab that a route shows; undefined for a page that is none. */
export function tabAt(parts: readonly string[]): string | undefined {
  const address = parts.slice(0, 2).join(':')
  return tabThing(address) && address
}
