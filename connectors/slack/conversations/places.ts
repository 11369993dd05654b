import { missing, TessaryError } from '#packages/contracts'
import { client } from '../client/index.ts'
import { nothingIfRefused } from '../client/method.ts'
import { pagesOf } from '../client/pages.ts'
import type { SlackConversation } from '../client/types.ts'
import { dmOf } from '../people/direct-message.ts'
import { isUserId, personById, personOf, type SlackPerson } from '../people/find.ts'
import { type ConversationPage, groupName } from './mine.ts'

/** Where messages are read from or sent to; `id` is the conversation’s. */
export type Place =
  | { kind: 'channel' | 'group'; id: string; name: string }
  | { kind: 'dm'; id: string; person: SlackPerson }

/** The same before it is known whether there is a direct message with the person. */
export type NamedPlace = Place | { kind: 'dm'; id?: undefined; person: SlackPerson }

const CHANNELS = { types: 'public_channel,private_channel', exclude_archived: true }
const CHANNEL_NAME = /^[a-z0-9][a-z0-9._-]*$/

/** The place that a text names; `open` lets it start a direct message. */
export async function placeOf(text: string, { open = false } = {}): Promise<Place> {
  return reached(await namedPlace(text), open)
}

export async function reached(place: NamedPlace, open: boolean): Promise<Place> {
  if (place.id !== undefined) return place
  return { ...place, id: await dmOf(place.person, open) }
}

/** "#web", "web", "@grace", "Grace Hopper", an id, or a link to a channel or message. */
export async function namedPlace(text: string): Promise<NamedPlace> {
  const trimmed = text.trim()
  const linked = /\/archives\/([CGD][A-Z0-9]{4,})/.exec(trimmed)?.[1]
  const isHashed = !linked && trimmed.startsWith('#')
  const words = linked ?? trimmed.replace(/^#/, '').trim()
  if (isConversationId(words)) return placeById(words)
  if (words.startsWith('@') || isUserId(words)) {
    return { kind: 'dm', person: await personOf(words) }
  }

  const isChannelName = CHANNEL_NAME.test(words)
  const channel = isChannelName && ((await yourChannel(words)) ?? (await anyChannel(words)))
  if (channel) return channel
  const person = isHashed && isChannelName ? undefined : await personOf(words).catch(nobodyThere)
  if (person) return { kind: 'dm', person }
  throw missing(noPlace(words, { isHashed, isChannelName }), FIX)
}

const FIX =
  'slack.channels lists your channels and slack.users finds people; give a channel as #name or a person as @handle.'

function noPlace(
  words: string,
  { isHashed, isChannelName }: { isHashed: boolean; isChannelName: boolean },
) {
  if (!isChannelName) return `There is nobody called ${words} on Slack.`
  const none = `There is no channel called #${words} on Slack`
  return isHashed ? `${none}.` : `${none}, and nobody by that name.`
}

function nobodyThere(error: unknown): undefined {
  if (!(error instanceof TessaryError) || error.status !== 404) throw error
}

export function isConversationId(text: string): boolean {
  return /^[CGD][A-Z0-9]{4,}$/.test(text)
}

async function placeById(id: string): Promise<Place> {
  const { dms, mine } = await client.kept()
  const [known] = [...dms].find(([, dm]) => dm === id) ?? []
  if (known) return { kind: 'dm', id, person: await personById(known) }

  const conversation = mine?.byId.get(id) ?? (await readConversation(id))
  if (!conversation) {
    throw missing(
      'That conversation isn’t one you can reach on Slack.',
      'Send to a channel by its name, like #web, or to a person by their handle, like @zindo.',
    )
  }
  const { is_im: isDirect, is_mpim: isGroup, user, name } = conversation
  if (isDirect && user) {
    dms.set(user, id)
    return { kind: 'dm', id, person: await personById(user) }
  }
  if (isGroup) return { kind: 'group', id, name: groupName(name) || 'a group' }
  return { kind: 'channel', id, name: name || 'channel' }
}

async function readConversation(channel: string) {
  const answer = client.call<{ channel?: SlackConversation }>('conversations.info', { channel })
  return (await answer.catch(nothingIfRefused))?.channel
}

/** Among the channels that the person is in. */
async function yourChannel(name: string): Promise<Place | undefined> {
  const { mine } = await client.kept()
  const own = [...(mine?.byId.values() ?? [])].filter((one) => !one.is_im && !one.is_mpim)
  const place = channelNamed(own, name)
  if (place) return place
  const query = { ...CHANNELS, limit: 200 }
  const page = client.call<ConversationPage>('users.conversations', query)
  return channelNamed((await page.catch(nothingIfRefused))?.channels, name)
}

/** Among all that can be seen. */
async function anyChannel(name: string): Promise<Place | undefined> {
  for await (const { channels } of pagesOf<ConversationPage>('conversations.list', CHANNELS)) {
    const place = channelNamed(channels, name)
    if (place) return place
  }
  return undefined
}

function channelNamed(channels: SlackConversation[] = [], name: string): Place | undefined {
  const match = channels.find((channel) => channel.name?.toLowerCase() === name.toLowerCase())
  return match && { kind: 'channel', id: match.id, name: match.name ?? name }
}
