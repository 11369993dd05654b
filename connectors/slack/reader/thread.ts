import { present } from '#packages/contracts'
import type { Attachment, KeptItem, ReaderItem } from '#packages/engine'
import { client } from '../client/index.ts'
import { pagesOf } from '../client/pages.ts'
import type { Messages, SlackMessage } from '../client/types.ts'
import { conversations } from '../conversations/mine.ts'
import { attachmentsOf } from '../messages/attachments.ts'
import { type MessagePlace, msOf, placeIn } from '../messages/place-in.ts'
import { tellingOf } from '../messages/telling.ts'
import { itemsOf } from './items.ts'
import { HISTORY_PAGE } from './read-again.ts'

/** The most that is read of one thread: 1,000 messages. */
const THREAD_PAGES = 5

export interface DetailReaction {
  name: string
  count: number
  /** Names. */
  by: string[]
  mine?: true
}

export interface DetailMessage {
  /** As the Inbox has it. */
  id: string
  user?: string
  name: string
  at: number
  text: string
  mine?: true
  reactions: DetailReaction[]
  attachments: Attachment[]
}

/** A thread or a direct message as it is now, the oldest message first. */
export interface ThreadDetail {
  kind: 'thread' | 'dm'
  messages: DetailMessage[]
}

/** The message that a thread began with; null when that is the item itself, or there is no thread. */
export async function firstMessage({ id, thread, link }: KeptItem): Promise<ReaderItem | null> {
  const place = placeIn(thread)
  if (!place || id === thread) return null
  const { channel, ts } = place
  const { messages = [] } = await client.call<Messages>('conversations.replies', {
    channel,
    ts,
    limit: 1,
    inclusive: true,
  })
  const first = messages.find((message) => message.ts === ts)
  if (!first) return null
  const permalink = threadLink(link, place)
  const [item] = await itemsOf([
    { ...first, ts, channel: { id: channel }, ...(permalink && { permalink }) },
  ])
  return item ? { ...item, thread, story: 'thread' } : null
}

/** The link of a thread’s first message, made from that of any message in its conversation. */
export function threadLink(link: string, { channel, ts }: MessagePlace): string | undefined {
  const begin = link.startsWith('https://') ? link.indexOf(`/archives/${channel}`) : -1
  if (begin < 0) return undefined
  return `${link.slice(0, begin)}/archives/${channel}/p${ts.replace('.', '')}`
}

export async function threadDetail(
  { thread }: KeptItem,
  story: KeptItem[],
): Promise<ThreadDetail | null> {
  const place = placeIn(thread)
  const channel = place?.channel ?? thread
  if (!/^[CGD][A-Z0-9]+$/.test(channel)) return null
  const all = place ? await wholeThread(place) : await latestIn(channel, oldestOf(story))
  const messages = all
    .filter((message): message is SlackMessage & { ts: string } => Boolean(message.ts))
    .toSorted((a, b) => Number(a.ts) - Number(b.ts))

  await conversations()
  const reacted = messages.flatMap(({ reactions = [] }) => reactions.flatMap((one) => one.users))
  const [telling, { user_id: me }] = [await tellingOf(messages, reacted), await client.me()]
  return {
    kind: place ? 'thread' : 'dm',
    messages: messages.map((message) => {
      const { ts, user, username, reactions = [] } = message
      return present<DetailMessage>({
        id: `${channel}/${ts}`,
        user,
        name: user ? telling.name(user) : username || 'A bot',
        at: msOf(ts),
        text: telling.text(message),
        mine: (user && user === me) || undefined,
        reactions: reactions.flatMap(({ name, count = 0, users = [] }) => {
          if (!name || count <= 0) return []
          const isMine = Boolean(me && users.includes(me))
          return [{ name, count, by: users.map(telling.name), ...(isMine && { mine: true }) }]
        }),
        attachments: attachmentsOf(message),
      })
    }),
  }
}

/** Replies come the oldest first, so the newest of a long thread are on its last page. */
async function wholeThread({ channel, ts }: MessagePlace): Promise<SlackMessage[]> {
  // The first message may come with each page.
  const byTs = new Map<string | undefined, SlackMessage>()
  const thread = { channel, ts, inclusive: true }
  for await (const page of pagesOf<Messages>('conversations.replies', thread, THREAD_PAGES)) {
    for (const message of page.messages ?? []) byTs.set(message.ts, message)
  }
  return [...byTs.values()]
}

async function latestIn(channel: string, oldest: string | undefined) {
  const { messages = [] } = await client.call<Messages>('conversations.history', {
    channel,
    oldest,
    limit: HISTORY_PAGE,
    inclusive: true,
  })
  return messages
}

function oldestOf(story: KeptItem[]) {
  const times = story.flatMap(({ id }) => placeIn(id)?.ts ?? [])
  return times.toSorted((a, b) => Number(a) - Number(b))[0]
}
