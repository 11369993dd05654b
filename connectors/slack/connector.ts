import { defineConnector } from '#packages/engine'
import { markOf } from '#packages/models'

export const connector = defineConnector({
  id: 'slack',
  name: 'Slack',
  logo: markOf('slack', 'S', '#611f69'),
  line: 'messages, channels and people',
  for: ['inbox', 'chat', 'spaces'],
  can: 'Read, search and answer your messages, see what is unread, and find people.',
  reads:
    'It reads the conversations that you can read. It sends messages and reactions as you, and only when you say so.',
  how: 'Through a small Slack app of your own, with a token that stays on this computer.',
  effort: 2,
  also: ['chat', 'channel', 'dm', 'workspace'],
})
