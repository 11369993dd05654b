import { defineStorage, rows } from '#packages/store'
import {
  ACCOUNT,
  AT,
  DAMAGED,
  DAMAGED_ATTACHMENTS,
  FOR_YOU,
  LABEL,
  LISTED,
  NO_ATTACHMENTS,
  OPENS_STORY,
  WAITS,
  WHO,
} from '../engine/items/order.ts'
import { thingOf } from '../engine/items/thing.ts'
import type { InboxItem, InboxNotification, KeptRead, LookRow } from '../engine/types.ts'

/** Left by a former organizer; nothing writes it. */
interface OldRow {
  id: string
  [more: string]: unknown
}

export const storage = defineStorage({
  id: 'inbox',
  kind: 'core',
  own: ['automations', 'streams.json', 'profile.json', 'organizer', 'corrections.jsonl'],
  cache: ['attachments'],
  data: {
    inbox_items: rows<InboxItem>('service', 'thread', 'seen', 'judged', 'kept', 'state', 'at').with(
      `${AT}, id`,
      `service, ${AT}, id`,
      `service, thread, ${ACCOUNT}, ${AT}, id, ${WHO}`,
      `service, thread where ${OPENS_STORY}`,
      `${Object.values(LISTED).join(', ')} where ${WAITS}`,
      `${LABEL}, ${AT}, id where ${LABEL} is not null`,
      `${AT}, id where ${FOR_YOU} is not null`,
      `service, ${AT} where ${NO_ATTACHMENTS}`,
      `id where ${DAMAGED}`,
      `id where ${DAMAGED_ATTACHMENTS}`,
    ),
    inbox_looks: rows<LookRow>(),
    inbox_reads: rows<OldRow>(
      ...['stream', 'place', 'account', 'source', 'at', 'readAt', 'fingerprint', 'dup', 'sender'],
    ),
    inbox_events: rows<OldRow>('stream', 'kind', 'at', 'fingerprint'),
    inbox_views: rows<KeptRead>('readAt'),
    inbox_notifications: rows<InboxNotification>('at', 'read').with(AT),
  },
  things: ({ data }) =>
    data.inbox_items.all().map((item) => ({ ...thingOf(item), at: item.at, spaces: [] })),
})
