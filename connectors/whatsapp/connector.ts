import { defineConnector } from '#packages/engine'
import { markOf } from '#packages/models'

export const connector = defineConnector({
  id: 'whatsapp',
  name: 'WhatsApp',
  logo: markOf('whatsapp', 'W', '#1fa855'),
  line: 'your chats, through your phone',
  for: ['inbox'],
  can: 'Bring the messages of your chats into Inbox, and answer them there.',
  reads:
    'Reads the messages that reach your phone from now on. Writes only what you send from Inbox.',
  how: 'Scan a code with your phone, as you would for WhatsApp Web.',
  effort: 1,
  also: ['chat', 'messages', 'meta'],
})
