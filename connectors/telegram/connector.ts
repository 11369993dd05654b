import { defineConnector } from '#packages/engine'
import { markOf } from '#packages/models'

export const connector = defineConnector({
  id: 'telegram',
  name: 'Telegram',
  logo: markOf('telegram', 'T', '#2a9fd8'),
  line: 'the chats with a bot of yours',
  for: ['inbox', 'chat', 'spaces'],
  can: 'Read what people send your bot, and answer them through it.',
  reads:
    'Reads the messages that reach your bot, never your own chats. It writes only what you send.',
  how: 'Make a bot with Telegram’s BotFather, then paste its token here.',
  effort: 2,
  also: ['bot', 'messages'],
})
