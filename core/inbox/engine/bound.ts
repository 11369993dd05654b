import { perEngine } from '#packages/engine'
import { storage } from '../storage/index.ts'

/**
 * What the Inbox has of the engine in hand. It imports none of the Inbox’s own work, so every module
 * may read it. A module that keeps something as long as the engine lives keeps it in a `perEngine`
 * of its own.
 */
export const inbox = perEngine((e) => {
  const { data, ...handle } = e.store.open(storage)
  const closing = new AbortController()
  e.onClose(() => closing.abort())
  return {
    e,
    /** Aborted when the engine closes: from then on nothing can be written. */
    closed: closing.signal,
    items: data.inbox_items,
    looks: data.inbox_looks,
    reads: data.inbox_reads,
    events: data.inbox_events,
    views: data.inbox_views,
    notifications: data.inbox_notifications,
    /** By key: what outlasts a restart and is no row. */
    state: handle.state,
    settings: handle.settings,
    files: handle.files,
    memory: handle.memory,
  }
})

/** Tells the window that the Inbox’s lists changed. */
export function changed() {
  inbox().e.events.emit({ kind: 'signals' })
}
