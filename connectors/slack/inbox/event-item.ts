import type { Attachment, MessagePerson } from '#packages/engine'
import { placeIn } from '../messages/place-in.ts'
import { threadLink } from '../reader/thread.ts'

interface FactsPerson {
  id?: string
  name?: string
  handle?: string
  you?: boolean
}

/** A kept message as automations see it. */
export interface EventItem {
  /** The reader’s own id. */
  ref: string
  thread: string
  story?: string
  from: MessagePerson
  text: string
  place: string
  at: number
  link: string
  kind: string
  mine?: boolean
  bot?: boolean
  attachments?: Attachment[]
  facts?: { direct?: boolean; people?: FactsPerson[]; mentions?: FactsPerson[] }
  /** The other messages of its story. */
  others(): Pick<EventItem, 'ref' | 'from' | 'at' | 'link' | 'mine'>[]
}

export interface You {
  id?: string
}

/** What a program reads of a message, with what the filters of its event compare. */
export function slackItem(item: EventItem, you: You | undefined): Record<string, unknown> {
  const { text, from, link, at, mine = false, bot = false, attachments = [], facts = {} } = item
  const { direct: isDirect, reply: isReply } = whereOf(item)
  const place = isDirect ? 'DM' : item.place
  const mentions = (facts.mentions ?? []).map((person) => ({
    ...shownPerson(person),
    you: Boolean(person.you || (you?.id && person.id === you.id)),
  }))
  const files = attachments.filter(({ kind }) => kind !== 'link')
  const isMentioned = item.kind === 'mention' || mentions.some((mention) => mention.you)
  return {
    text,
    by: {
      name: from.name,
      handle: from.handle ?? null,
      you: mine,
      bot,
      ...(from.id && { id: from.id }),
    },
    place,
    link,
    at,
    mentions,
    files: files.map(({ kind, name, type, size = null }) => ({
      name,
      type,
      size,
      image: kind === 'picture',
    })),
    thread: isReply ? threadRef(item) : null,
    people: isDirect ? (facts.people ?? []).map(shownPerson) : [],
    $filters: {
      in: place,
      you: isMentioned || isDirect || (isReply && item.others().some((other) => other.mine)),
      bot,
      from: bot ? [from.name, from.handle ?? ''] : '',
      file: files.flatMap(({ kind, type }) => [type, kind === 'picture' ? 'image' : 'file']),
    },
  }
}

export function whereOf({ ref, thread, story, place, facts }: EventItem) {
  const [message, first] = [placeIn(ref), placeIn(thread)]
  const isPrivate = /^[DG]/.test(message?.channel ?? '') && !place.startsWith('#')
  return {
    direct: Boolean(facts?.direct) || story === 'dm' || isPrivate,
    reply: Boolean(message && first?.channel === message.channel && first.ts !== message.ts),
  }
}

/** Whose thread a reply is in, as far as the Inbox knows it. */
function threadRef(item: EventItem) {
  const others = item.others()
  const place = placeIn(item.thread)
  const first = others.find(({ ref }) => ref === item.thread)
  return {
    link: (place && threadLink(item.link, place)) ?? first?.link ?? null,
    by: first
      ? { name: first.from.name, handle: first.from.handle ?? null, you: Boolean(first.mine) }
      : null,
    you: others.some(({ mine }) => mine),
  }
}

function shownPerson({ name, handle }: FactsPerson) {
  return { name: name ?? handle?.replace(/^@/, '') ?? '', handle: handle ?? null }
}
