import { inWords, present } from '#packages/contracts'
import type { InboxView, ViewItem, ViewStore } from '#packages/engine'
import { emojiOf } from '../emoji/emoji-of.ts'
import { placeIn } from '../messages/place-in.ts'
import type { DetailMessage, DetailReaction, ThreadDetail } from '../reader/thread.ts'

interface ShownMessage {
  id: string
  who: { name: string; pic?: string; you?: true }
}

/** A thread or a direct message as Slack has it now, or what the Inbox kept of it. */
export function slackView(item: ViewItem, store: ViewStore): InboxView {
  const { story } = store
  const read = store.read as ThreadDetail | null | undefined
  const whole = Boolean(read?.messages.length)
  const kind = read?.kind ?? (item.story === 'dm' ? 'dm' : 'thread')
  const messages =
    read && whole ? read.messages.map((message) => readMessage(message, store)) : story.map(kept)
  return {
    origin: 'slack',
    kind,
    place: item.place,
    messages,
    reacted: whole,
    whole,
    ...(whole && { presses: pressesOf(kind, messages) }),
  }
}

function readMessage(message: DetailMessage, { story, seen, face }: ViewStore) {
  const { id, name, user, at, text, mine, reactions } = message
  const inInbox = story.find((item) => item.id === id)
  // A small picture is fetched for what the Inbox keeps alone.
  const attachments =
    inInbox?.attachments ?? message.attachments.map(({ thumb: _, ...attachment }) => attachment)
  const isFresh = !mine && (inInbox ? inInbox.fresh : seen !== null && at > seen)
  return present({
    id,
    who: present({ name, pic: inInbox?.from.pic ?? face(user), you: mine }),
    at,
    text,
    reactions: reactions.map(reactionShown),
    attachments: attachments.length ? attachments : undefined,
    fresh: isFresh || undefined,
  })
}

function reactionShown({ name, count, by, mine }: DetailReaction) {
  return present({
    emoji: emojiOf(name),
    count,
    by: by.length ? inWords(by) : undefined,
    mine,
  })
}

function kept({ id, from: { name, pic }, mine, at, text, attachments, fresh }: ViewItem) {
  return present({
    id,
    who: present({ name, pic, you: mine }),
    at,
    text,
    reactions: [],
    attachments: attachments?.length ? attachments : undefined,
    fresh,
  })
}

/** The window adds the message and the emoji of a reaction. */
function pressesOf(kind: ThreadDetail['kind'], messages: ShownMessage[]): InboxView['presses'] {
  const react = { fn: 'slack.add_reaction', input: {} }
  const theirs = messages.findLast(({ who }) => !who.you)
  const place = kind === 'dm' && theirs && placeIn(theirs.id)
  if (!place) return { react }
  const { channel, ts } = place
  return { react, unread: { fn: 'slack.change_read', input: { channel, ts: before(ts) } } }
}

/** The moment just before a message: read up to there, it is unread. */
function before(ts: string): string {
  const [seconds = '', digits = ''] = ts.split('.')
  const earlier = String(BigInt(seconds + digits) - 1n).padStart(digits.length + 1, '0')
  return `${earlier.slice(0, -digits.length)}.${earlier.slice(-digits.length)}`
}
