import { defineOffers } from '#packages/engine'

export const offers = defineOffers([
  {
    item: 'chat',
    label: 'Add a chat',
    chip: 'Chat',
    noun: ['Telegram chat', 'Telegram chats'],
    many: 'chats',
    pick: 'list',
    list: 'telegram.chats',
    row: { address: 'id', title: 'chat', line: ['last'], when: 'when' },
    reads: 'telegram.read',
    input: { chat: '$address' },
    text: '{who}[ ({at:day})]: {text}',
    card: 'The messages to your bot from that chat (Telegram keeps about a day)',
    typed: 'The chat’s name or @handle',
    hint: 'What it sent your bot is read now, and again on each refresh.',
  },
])
