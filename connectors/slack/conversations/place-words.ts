import { missing } from '#packages/contracts'
import { client } from '../client/index.ts'
import { refusalOf } from '../client/method.ts'
import type { Messages } from '../client/types.ts'
import { isUserId, personById } from '../people/find.ts'
import { isConversationId, type NamedPlace, type Place } from './places.ts'

/** "#web", "your group with ada, bo" or "your direct messages with Grace". */
export function nameOfPlace(place: NamedPlace): string {
  if (place.kind === 'dm') return `your direct messages with ${place.person.name}`
  return place.kind === 'channel' ? `#${place.name}` : `your group with ${place.name}`
}

/** "in #web" */
export function inPlace(place: NamedPlace): string {
  return `in ${nameOfPlace(place)}`
}

/** Whom or what a message goes to. */
export function receiverOf(place: NamedPlace): string {
  return place.kind === 'dm' ? place.person.name : nameOfPlace(place)
}

/** The same for a question: names are no one’s own, and workspaces have channels of the same name. */
export async function receiverInFull(place: NamedPlace): Promise<string> {
  const { team } = await client.me()
  const handle = place.kind === 'dm' ? ` (@${place.person.handle})` : ''
  return `${receiverOf(place)}${handle}${team ? ` in ${team}` : ''}`
}

/** Whose thread a message starts. */
export async function threadOf(place: Place, ts: string): Promise<string> {
  const thread = { channel: place.id, ts, limit: 1 }
  let start: NonNullable<Messages['messages']>[number] | undefined
  try {
    start = (await client.call<Messages>('conversations.replies', thread)).messages?.[0]
  } catch (error) {
    if (refusalOf(error) !== 'thread_not_found') return 'a thread'
  }
  if (!start) {
    throw missing(
      `There is no such thread in ${nameOfPlace(place)} on Slack.`,
      'Give the message’s link, or its ts in that conversation.',
    )
  }
  const { user, username, bot_profile: bot } = start
  if (user && user === (await client.me()).user_id) return 'your thread'
  const person = user ? await personById(user).catch(() => undefined) : undefined
  const name = user ? person?.name : username || bot?.name
  return name ? `${name}’s thread` : 'a thread'
}

/** A place as it was written, in words that need nothing of Slack. */
export function saidOf(text: string): string {
  const trimmed = text.trim()
  const words = trimmed.replace(/^#/, '').trim()
  if (trimmed.includes('/archives/')) return 'a channel'
  if (isConversationId(words)) return words.startsWith('D') ? 'someone' : 'a channel'
  if (isUserId(words.replace(/^@/, ''))) return 'someone'
  return /^[a-z0-9][a-z0-9._-]*$/.test(words) ? `#${words}` : words
}
