import { client } from '../client/index.ts'
import { inPlace } from './place-words.ts'
import { placeOf } from './places.ts'

/** Everything up to a moment counts as read, and what came after it as unread. */
export async function changeRead({ channel, ts }: { channel: string; ts: string }) {
  const place = await placeOf(channel)
  await client.call('conversations.mark', { channel: place.id, ts }, true)
  return { summary: `Changed what is read ${inPlace(place)}`, data: { channel: place.id, ts } }
}
