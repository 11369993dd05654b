import type { EngineEvent } from '#packages/contracts'
import { useRead } from '#packages/ui'
import type { Feed, OrganizeList } from '../engine/types.ts'
import { firstPage } from './first-page.ts'

/** Whether an event may change what the Inbox’s lists show: it tells of each change as a signal. */
export function changesInbox(event: EngineEvent): boolean {
  return event.kind === 'signals' || (event.kind === 'app' && event.app === 'inbox')
}

/** What the Shelf and the menus need: counts, labels, and how far accounts are read back. */
export function useCounts() {
  return useRead<OrganizeList>(firstPage('/inbox/organize/new'), changesInbox)
}

/** For You, as far as one sees at once. */
export function useForYou() {
  return useRead<OrganizeList>(firstPage('/inbox/for-you'), changesInbox)
}

/** What needs the person, how the services stand, and until when one can snooze. */
export function useFeed() {
  return useRead<Feed>('/inbox/feed', (event) => changesInbox(event) || event.kind === 'task')
}
