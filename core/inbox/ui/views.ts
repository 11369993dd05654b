import type { EngineEvent } from '#packages/contracts'
import { useRead } from '#packages/ui'
import type { Feed, OrganizeList } from '../engine/types.ts'

/** Whether an event may change what the Inbox’s lists show: it tells of each change as a signal. */
export function changesInbox(event: EngineEvent): boolean {
  return event.kind === 'signals' || (event.kind === 'app' && event.app === 'inbox')
}

/** What the Shelf and the menus need: counts, labels, and how far accounts are read back. */
export function useCounts() {
  return useRead<OrganizeList>('/inbox/organize/new?limit=1', changesInbox)
}

/** What needs the person, how the services stand, and until when one can snooze. */
export function useFeed() {
  return useRead<Feed>('/inbox/feed', (event) => changesInbox(event) || event.kind === 'task')
}
