import { makeId } from '#packages/store'
import type { InboxItem } from './types.ts'

/** A message as a look keeps it, with an id of its own. */
export function messageOf(item: Partial<InboxItem> = {}): InboxItem {
  const id = item.id ?? makeId('m')
  return {
    id,
    ref: `ref of ${id}`,
    service: 'slack',
    thread: `thread of ${id}`,
    from: { name: 'Ann' },
    text: 'Hello',
    place: '#web',
    at: 1,
    link: 'https://slack.test/1',
    kind: 'message',
    attachments: [],
    seen: 1,
    judged: item.mine ? 'mine' : 'waiting',
    kept: false,
    rank: 0,
    sure: 0,
    why: '',
    reasons: [],
    state: 'new',
    ...item,
  }
}
