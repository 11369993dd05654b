import { problemOf } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { keptItem } from '../items/kept-item.ts'
import { type Identity, newRow } from '../items/new-row.ts'
import { seenPerson } from '../people/seen-person.ts'
import type { InboxSource, ReaderItem } from '../types.ts'
import { hasOpening, storyHead } from './story.ts'

/**
 * Fetches how the stories of new messages began, once for each story: the Inbox may have only their
 * later messages. What it fetches is kept as done, so it never counts as new.
 */
export async function firstMessages(
  { source, me }: { source: InboxSource; me: Identity },
  { service, account }: { service: string; account?: string },
  messages: ReaderItem[],
) {
  const { closed, e, items } = inbox()
  if (!source.first || e.flow) return
  for (const thread of new Set(messages.map(({ thread }) => thread))) {
    const story = { service, account, thread }
    const oldest = storyHead(story)
    if (!thread || !oldest || hasOpening(story)) continue

    let first: ReaderItem | null | undefined
    try {
      const { people: _, ...asked } = keptItem(oldest)
      first = await source.first(service, account, asked)
    } catch (error) {
      closed.throwIfAborted()
      const { line } = problemOf(error)
      e.log(`inbox: a story’s first message on ${service} wasn’t read`, line)
      continue
    }
    // The service can’t tell first messages at all.
    if (first === undefined) return

    const item = first ? newRow({ ...first, ...story }, e.store.now(), me) : oldest
    const before = items.get(item.id)
    if (!before) seenPerson(item)
    const judged = item.mine ? 'mine' : 'read'
    items.put({ ...(before ?? { ...item, judged, state: 'done' }), opens: true })
  }
}
