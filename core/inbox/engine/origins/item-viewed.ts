import { present, problemOf } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { stateOf } from '../items/states.ts'
import { chipOf } from '../organize/chip-of.ts'
import { placeId } from '../places/places.ts'
import { connectorOf, TAKES_NO_REPLY } from '../shared.ts'
import { openStory } from '../stories/story.ts'
import type { InboxItem, OriginView } from '../types.ts'
import { openLabel } from '../views/present.ts'
import { keptRead, type OriginRead, readNow } from './reads.ts'
import { shapedOf, shownStory, viewOf } from './shaped-of.ts'

/**
 * An item as its own service shows it; the person has opened its whole conversation then. Undefined
 * for an item that isn’t kept, or that an app raised. `fresh`: ask the service again, whatever is kept.
 */
export async function itemViewed(id: string, fresh = false): Promise<OriginView | undefined> {
  const message = messageAt(id)
  if (!message) return undefined
  const { read, readAt, said, refreshing } = await readFor(message, fresh)

  // It may have changed, or gone, while its service was asked.
  const item = messageAt(id)
  if (!item) return undefined
  const now = inbox().e.store.now()
  const story = shownStory(item)
  const view = shapedOf(item, story, read, now)
  openStory(item, now)
  return present({
    id,
    connector: connectorOf(item.service),
    story: story.length > 1 ? id : null,
    chip: chipOf(item.service, placeId(item, { every: true })),
    at: item.at,
    link: item.link,
    openLabel: openLabel(item),
    state: stateOf(item, now),
    view: view ?? null,
    noReply: TAKES_NO_REPLY.has(item.service) || undefined,
    said: view && said,
    readAt,
    refreshing,
  })
}

/** An item that a service has, and no app raised. */
export function messageAt(id: string): InboxItem | undefined {
  const item = inbox().items.get(id)
  return item && !item.raised ? item : undefined
}

/** What its service says of it: what it said lately, when that will do. */
async function readFor(
  item: InboxItem,
  fresh: boolean,
): Promise<OriginRead & { refreshing?: true }> {
  const { e } = inbox()
  if (!viewOf(item.service) || e.flow) return { read: null }
  const story = shownStory(item)
  const cached = fresh ? undefined : keptRead(item.id, e.store.now())
  if (!cached) return readNow(item, story)

  const { read, readAt } = cached
  if (story.every(({ seen }) => seen <= readAt)) return { read, readAt }
  // Something came since. The next view shows it, and this one doesn’t wait.
  readNow(item, story).catch((error) => {
    e.log('inbox: a fresher view of an item wasn’t kept', problemOf(error).line)
  })
  return { read, readAt, refreshing: true }
}
