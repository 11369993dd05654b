import { chatView, defineInbox } from '#packages/engine'

const IN_GROUP = 'a group your bot is in'
const ALONE = 'writes to your bot'

export const inbox = defineInbox({
  stories: {
    chat: { words: 'a chat with your bot', key: 'thread', fresh: 'a new message to your bot' },
  },
  view(item, store) {
    // Telegram’s ids of groups and channels are negative.
    const isGroup = item.thread.startsWith('-')
    return chatView(item, store, {
      origin: 'telegram',
      isGroup,
      line: (_, them) =>
        isGroup ? IN_GROUP : [them?.from.handle, ALONE].filter(Boolean).join(' · '),
    })
  },
})
