import { present } from '#packages/contracts'
import type { MessagePerson } from '../types/connect.ts'
import type { InboxView, ViewItem, ViewStore } from '../types/kit.ts'

interface ChatWords {
  /** The connector. */
  origin: string
  isGroup: boolean
  /** What stands under the chat’s name; `them` is the first message that isn’t the person’s. */
  line(story: ViewItem[], them?: ViewItem): string
}

/** How the Inbox shows a chat of messages that were all kept: a group’s tell who wrote each. */
export function chatView(
  item: ViewItem,
  { story }: ViewStore,
  { origin, isGroup, line }: ChatWords,
): InboxView {
  const items = story.length ? story : [item]
  const them = items.find(({ mine }) => !mine)
  return {
    origin,
    kind: 'chat',
    who: isGroup || !them ? { name: item.place } : writerOf(them.from),
    line: line(items, them),
    group: isGroup,
    messages: items.map(({ id, mine = false, from, at, text, attachments, fresh }) =>
      present({
        id,
        mine,
        at,
        text,
        who: isGroup && !mine ? writerOf(from) : undefined,
        attachments: attachments?.length ? attachments : undefined,
        fresh,
      }),
    ),
  }
}

function writerOf({ name, pic }: MessagePerson) {
  return present({ name, pic })
}
