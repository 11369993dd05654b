import type { DeclaredEvent } from '#packages/engine'
import { type EventItem, slackItem, whereOf, type You } from './event-item.ts'

const FIELDS = {
  text: 'text',
  by: 'person',
  place: 'text',
  link: 'link',
  at: 'time',
  mentions: 'list',
  files: 'list',
  thread: 'record',
  people: 'list',
}

const SHAPES = {
  by: '{name, handle, id, you, bot}',
  mentions: '[{name, handle, you}]',
  files: '[{name, type, size, image}]',
  thread: '{link, by: {name, handle, you}, you}, null outside a thread',
  people: '[{name, handle}], of a direct message',
}

const FILTERS = {
  you: 'true or false: whether it mentions you, is written to you or is in a thread of yours',
  bot: 'true or false: whether an app or bot wrote it',
  from: 'an app or bot, by its name',
  file: 'what it carries: file, image or a type as pdf',
}

const IN = { in: 'a channel, as #web' }

/** What automations of the Inbox can listen to. */
export const events: Record<string, DeclaredEvent> = {
  'slack.message': event('message', 'a new message in a channel', IN, (item) => {
    const { direct, reply } = whereOf(item)
    return !direct && !reply
  }),
  'slack.reply': event('reply', 'a new reply in a channel’s thread', IN, (item) => {
    const { direct, reply } = whereOf(item)
    return !direct && reply
  }),
  'slack.dm': event('dm', 'a new direct message', {}, (item) => whereOf(item).direct),
}

function event(
  kind: string,
  words: string,
  filters: Record<string, string>,
  isIt: (item: EventItem) => boolean,
): DeclaredEvent {
  const raises = (item: EventItem, you: You | undefined) =>
    isIt(item) ? slackItem(item, you) : undefined
  return {
    origin: 'slack',
    kind,
    words,
    fields: FIELDS,
    shapes: SHAPES,
    filters: { ...filters, ...FILTERS },
    // The Inbox hands over what the reader gave it.
    raises: raises as unknown as NonNullable<DeclaredEvent['raises']>,
  }
}
