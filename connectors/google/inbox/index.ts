import { defineInbox } from '#packages/engine'
import { inviteView } from './invite-view.ts'
import { mailView } from './mail-view.ts'

export const inbox = defineInbox({
  stories: { thread: { words: 'a thread', key: 'thread', fresh: 'a new mail in it' } },
  view(item, store) {
    if (item.service === 'gmail') return mailView(item, store)
    return item.service === 'calendar' ? inviteView(item, store) : undefined
  },
  events: {
    'gmail.mail': {
      origin: 'gmail',
      kind: 'mail',
      words: 'a new mail',
      filters: { in: 'a label, as INBOX' },
      fields: {
        subject: 'text',
        from: 'person',
        to: 'text',
        text: 'text',
        link: 'link',
        at: 'time',
        thread: 'key',
      },
    },
  },
})
