import { inWords } from '#packages/contracts'
import { chatView, defineInbox, type ViewItem } from '#packages/engine'

export const inbox = defineInbox({
  stories: { chat: { words: 'a chat', key: 'thread', fresh: 'a new message in it' } },
  view(item, store) {
    const isGroup = item.thread.endsWith('@g.us')
    return chatView(item, store, {
      origin: 'whatsapp',
      isGroup,
      line: (story, them) => (isGroup ? inWords(writersOf(story)) : (them?.from.handle ?? '')),
    })
  },
  events: {
    'whatsapp.message': {
      origin: 'whatsapp',
      kind: 'message',
      words: 'a new message in a chat',
      filters: { in: 'a chat, as its name' },
      fields: {
        text: 'text',
        by: 'person',
        place: 'place',
        link: 'link',
        at: 'time',
        thread: 'key',
      },
    },
  },
})

/** In the order in which they first wrote. */
function writersOf(story: ViewItem[]): string[] {
  return [...new Set(story.map(({ mine, from }) => (mine ? 'you' : from.name)))]
}
