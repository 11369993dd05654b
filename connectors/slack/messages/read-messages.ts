import { count, present, timeOf, whenOf } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { Messages } from '../client/types.ts'
import { inPlace } from '../conversations/place-words.ts'
import { placeOf } from '../conversations/places.ts'
import { msOf } from './place-in.ts'
import { messageRow } from './rows.ts'
import { tellingOf } from './telling.ts'

const COMINGS = ['channel_join', 'channel_leave']

/** The latest messages of a conversation, the oldest first. */
export async function readMessages(
  { channel, since, count: most }: { channel: string; since?: string | number; count: number },
  now: number,
) {
  const oldest = timeOf(since, now)
  const place = await placeOf(channel)
  const { messages = [], has_more: hasMore } = await client.call<Messages>(
    'conversations.history',
    { channel: place.id, limit: most },
  )
  const recent = messages.filter(({ ts }) => oldest === undefined || msOf(ts) >= oldest)
  const isMore = hasMore && recent.length === messages.length
  const rows = recent.filter(({ subtype = '' }) => !COMINGS.includes(subtype)).toReversed()
  const telling = await tellingOf(rows)

  const where = `${inPlace(place)}${oldest === undefined ? '' : ` since ${whenOf(oldest)}`}`
  const more = isMore ? ` (the newest ${rows.length}; there are more)` : ''
  return {
    summary: rows.length
      ? `Read ${count(rows.length, 'message')} ${where}${more}`
      : `No messages ${where}`,
    data: rows.map((message) => {
      const { reply_count: replies, ts } = message
      return { ...messageRow(message, telling), ...(replies ? present({ replies, ts }) : {}) }
    }),
  }
}
