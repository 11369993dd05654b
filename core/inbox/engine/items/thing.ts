import type { NewThing } from '#packages/contracts'
import { serviceName, thingId } from '../shared.ts'
import type { InboxItem } from '../types.ts'
import { titleOf } from './title.ts'

/** An item as other apps are handed it. */
export function thingOf(item: InboxItem): NewThing & { at: number } {
  return {
    id: thingId(item.id),
    app: 'inbox',
    kind: 'message',
    title: titleOf(item),
    open: `#/inbox/item/${item.id}`,
    at: item.at,
    from: { app: item.service, label: `From ${serviceName(item.service)} · ${item.place}` },
  }
}
