import { defineOffers } from '#packages/engine'

export const offers = defineOffers([
  {
    item: 'chat',
    label: 'Add a chat',
    chip: 'Chat',
    noun: ['WhatsApp chat', 'WhatsApp chats'],
    many: 'chats',
    pick: 'list',
    card: 'The chat’s latest messages, who wrote each',
    soon: true,
  },
])
