import { problemOf } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { keptItem } from '../items/kept-item.ts'
import { newRow } from '../items/new-row.ts'
import { type Look, type LookedAt, noteKept } from '../looks/keep-all.ts'
import { keeps } from '../places/places.ts'
import type { LookRow, ReaderItem } from '../types.ts'
import { hasOpening, storyHead } from './story.ts'

/**
 * Fetches how the stories of new messages began, once for each story: the Inbox may have only their
 * later messages. What it fetches is kept as done, so it never counts as new, but for what began
 * since the last look: some services tell of a new issue, and don’t hand it over.
 */
export async function firstMessages(
  look: Pick<Look, 'source' | 'me' | 'kept'>,
  { service, account, row }: Pick<LookedAt, 'service' | 'account' | 'row'>,
  messages: ReaderItem[],
) {
  const { source, me } = look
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
    if (before) {
      items.put({ ...before, opens: true })
    } else if (item.at > lastLookAt(row) && keeps(item)) {
      noteKept(look, [items.put({ ...item, opens: true })])
    } else {
      const judged = item.mine ? 'mine' : 'read'
      const old = { judged, state: 'done', opens: true, history: true } as const
      const opening = items.put({ ...item, ...old })
      // Nobody who waits for new messages hears of it.
      noteKept({ kept: [] }, [opening])
    }
  }
}

/** Up to when the account has been read; a failed look brought nothing. */
function lastLookAt(row: LookRow | undefined) {
  if (!row) return Number.POSITIVE_INFINITY
  return row.error ? row.since : row.at
}
