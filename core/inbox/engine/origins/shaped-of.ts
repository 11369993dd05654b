import { present, problemOf } from '#packages/contracts'
import type { InboxView, ViewItem } from '#packages/engine'
import { inbox } from '../bound.ts'
import { carriedOf } from '../carried/carried.ts'
import { connectorOf } from '../shared.ts'
import { isNew, messagesBefore, storyEnds } from '../stories/story.ts'
import type { InboxItem } from '../types.ts'
import { picOf } from '../views/present.ts'

/** How much of a long conversation a view is given. */
const STORY_MOST = 500

/** The connector’s own drawing of its items; undefined when it has none. */
export function viewOf(service: string) {
  const id = connectorOf(service)
  return inbox().e.known.connectors.find((known) => known.id === id)?.inbox?.view
}

/** The newest of an item’s conversation, the oldest first; when it lies further back, what leads up to it. */
export function shownStory(item: InboxItem): InboxItem[] {
  const upTo = (last: InboxItem) => [...messagesBefore(last, STORY_MOST - 1), last]
  const latest = upTo(storyEnds(item).newest)
  return latest.some(({ id }) => id === item.id) ? latest : upTo(item)
}

/** The item as its own service would show it; undefined when the connector can’t draw it. */
export function shapedOf(
  item: InboxItem,
  story: InboxItem[],
  read: unknown,
  now: number,
): InboxView | undefined {
  const { service, account } = item
  const { e } = inbox()
  const viewItems = story.map((each) => viewItemOf(each, now))
  const opened = story.flatMap((each) => each.opened ?? [])
  try {
    return viewOf(service)?.(viewItems.find(({ id }) => id === item.ref) ?? viewItemOf(item, now), {
      story: viewItems,
      seen: opened.length ? Math.max(...opened) : null,
      read,
      face: (who) => (who ? e.people.picture(service, account, who) : undefined),
    })
  } catch (error) {
    e.log(`inbox: ${service}’s view of an item couldn’t be drawn`, problemOf(error).line)
    return undefined
  }
}

function viewItemOf(item: InboxItem, now: number): ViewItem {
  const { pic: _, ...from } = item.from
  return present<ViewItem>({
    id: item.ref,
    service: item.service,
    thread: item.thread,
    place: item.place,
    at: item.at,
    link: item.link,
    text: item.text,
    subject: item.subject,
    kind: item.raised ? 'message' : item.kind,
    story: item.story,
    from: present({ ...from, pic: picOf(item) }),
    mine: item.mine,
    people: item.people,
    attachments: carriedOf(item),
    fresh: isNew(item, now) || undefined,
    opened: item.opened,
  })
}
